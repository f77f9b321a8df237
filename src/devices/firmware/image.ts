import { build } from '@/config/build';
import { requireSecureAddress, requireSha256 } from '@/utils/trustedDownload';

const TIMEOUT = 60_000;

/** Where a firmware file lies: a full address as it stands, a path on the server that offered it. */
function resolveImageAddress(fileName: string) {
  if (/^https?:\/\//i.test(fileName)) return fileName;
  const server = new URL(build.apiUrl, location.href);
  return new URL(`/${fileName.replace(/^[/\\]+/, '')}`, server).href;
}

/** What servers answer in place of a file that they don't have. */
const FOREIGN_TYPES = /html|json|xml/i;
const HEX_RECORDS = /^(:[\da-f]+\s*)+$/i;
/** A keyboard can't be run by less. */
const SMALLEST_PROGRAM = 1024;
/** What texts hold below the space: white space, and the escape that some encodings switch with. */
const TEXT_CONTROLS = [0x09, 0x0a, 0x0c, 0x0d, 0x1b];
const isNoText = (byte: number) => byte < 0x20 && !TEXT_CONTROLS.includes(byte);

/** Such texts hold zeros too; but read as one, a program gives characters that don't exist, and no words. */
const isUtf16 = (bytes: Uint8Array) =>
  ['utf-16le', 'utf-16be'].some((encoding) => {
    const text = new TextDecoder(encoding, { ignoreBOM: true }).decode(bytes);
    return /^\uFEFF|[ -~]{4}/.test(text) && !/[^\P{Cc}\t\n\f\r]|\p{Cn}|\p{Co}|\uFFFD/u.test(text);
  });

/**
 * Programs are binary, or written as hexadecimal records. Any other text is a message, whatever it is called and
 * however it is encoded.
 */
function isFirmware(bytes: Uint8Array) {
  if (bytes.length < SMALLEST_PROGRAM) return false;
  if (bytes.some(isNoText)) return !isUtf16(bytes);
  return HEX_RECORDS.test(new TextDecoder().decode(bytes));
}

/** Fetches a firmware file; a server's message in its place, or a wrong digest, is refused. */
export async function fetchFirmwareImage(
  fileName: string,
  sha256?: string,
): Promise<Uint8Array<ArrayBuffer>> {
  const address = resolveImageAddress(fileName);
  requireSecureAddress(address);
  const response = await fetch(address, { credentials: 'omit', signal: AbortSignal.timeout(TIMEOUT) });
  if (!response.ok) throw new Error(`HTTP error! status: ${response.status}`);
  const bytes = new Uint8Array(await response.arrayBuffer());
  if (FOREIGN_TYPES.test(response.headers.get('content-type') ?? '') || !isFirmware(bytes)) {
    throw new Error(`"${address}" holds no firmware`);
  }
  if (sha256) await requireSha256(bytes.buffer, sha256);
  return bytes;
}
