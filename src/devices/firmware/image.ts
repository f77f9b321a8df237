import { build } from '@/config/build';
import { requireSecureAddress, requireSha256 } from '@/utils/trustedDownload';

const TIMEOUT = 60_000;

/** Where a firmware file lies: a full address as it stands, a path on the server that offered it. */
export function resolveImageAddress(fileName: string) {
  if (/^https?:\/\//i.test(fileName)) return fileName;
  const server = new URL(build.apiUrl, location.href);
  return new URL(`/${fileName.replace(/^[/\\]+/, '')}`, server).href;
}

const isHtml = (type: string | null, bytes: ArrayBuffer) =>
  type?.includes('text/html') || /^\s*<(!doctype|html)/i.test(new TextDecoder().decode(bytes.slice(0, 64)));

/** Fetches a firmware file. An empty file, a web page or a wrong digest is no firmware. */
export async function fetchFirmwareImage(
  fileName: string,
  sha256?: string,
): Promise<Uint8Array<ArrayBuffer>> {
  const address = resolveImageAddress(fileName);
  requireSecureAddress(address);
  const response = await fetch(address, { credentials: 'omit', signal: AbortSignal.timeout(TIMEOUT) });
  if (!response.ok) throw new Error(`HTTP error! status: ${response.status}`);
  const bytes = await response.arrayBuffer();
  if (!bytes.byteLength || isHtml(response.headers.get('content-type'), bytes)) {
    throw new Error(`"${address}" holds no firmware`);
  }
  if (sha256) await requireSha256(bytes, sha256);
  return new Uint8Array(bytes);
}
