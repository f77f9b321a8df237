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
const NO_TEXT = /[^\P{Cc}\t\n\r]/u;
const HEX_RECORDS = /^(:[\da-f]+\s*)+$/i;

/** Programs are binary, or written as hexadecimal records. Any other text is a message, whatever it is called. */
function isFirmware(bytes: ArrayBuffer) {
  if (!bytes.byteLength) return false;
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return NO_TEXT.test(text) || HEX_RECORDS.test(text);
  } catch {
    return true;
  }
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
  const bytes = await response.arrayBuffer();
  if (FOREIGN_TYPES.test(response.headers.get('content-type') ?? '') || !isFirmware(bytes)) {
    throw new Error(`"${address}" holds no firmware`);
  }
  if (sha256) await requireSha256(bytes, sha256);
  return new Uint8Array(bytes);
}
