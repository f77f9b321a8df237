/** This computer, by the names that the page's policy (index.html) lets through as well. */
const loopbackHosts = ['localhost', '127.0.0.1'];

/** Programs and firmware come over https only; plain http serves for addresses of this computer. */
export function requireSecureAddress(address: string) {
  const { protocol, hostname } = new URL(address, location.href);
  if (protocol !== 'https:' && !(protocol === 'http:' && loopbackHosts.includes(hostname))) {
    throw new Error(`"${address}" is not a secure address`);
  }
}

/** Fails when the bytes don't have the expected SHA-256, given in hexadecimal. */
export async function requireSha256(bytes: ArrayBuffer, expected: string) {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  const actual = Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
  if (actual !== expected.trim().toLowerCase())
    throw new Error(`The file's digest ${actual} is not the expected one`);
}
