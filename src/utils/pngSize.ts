const ADDRESS = 'data:image/png;base64,';
const SIGNATURE = '\x89PNG\r\n\x1a\n';
/** The signature, and the first part as far as the size. */
const HEAD_LENGTH = 24;

/** The size that a PNG picture in a data address really has, known without decoding it. */
export function pngSizeOf(dataUrl: string) {
  const head = dataUrl.slice(ADDRESS.length, ADDRESS.length + (HEAD_LENGTH / 3) * 4);
  if (!dataUrl.startsWith(ADDRESS) || !/^[\w+/]{32}$/.test(head)) return undefined;
  const bytes = atob(head);
  if (!bytes.startsWith(SIGNATURE)) return undefined;
  const numberAt = (at: number) =>
    [0, 1, 2, 3].reduce((number, offset) => number * 256 + bytes.charCodeAt(at + offset), 0);
  return { width: numberAt(16), height: numberAt(20) };
}
