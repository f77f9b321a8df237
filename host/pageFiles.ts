import { readFile } from 'node:fs/promises';
import { extname, relative, resolve, sep } from 'node:path';

const contentTypes: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.md': 'text/markdown; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

/**
 * Device grants go by origin, so no other page may frame the program. It frames one page itself, in which the scripts
 * of strangers run: that one never has an origin, however it is opened.
 */
const policyOf = (name: string) =>
  name === 'lightScripts.html' ? "frame-ancestors 'self'; sandbox allow-scripts" : "frame-ancestors 'none'";

interface PageFile {
  status: number;
  headers: Record<string, string>;
  body: Uint8Array<ArrayBuffer>;
}

const missing = (): PageFile => ({ status: 404, headers: {}, body: new Uint8Array() });

/** Reads the file that a URL path names below the folder; whatever lies outside it doesn't exist. */
export async function readPageFile(folder: string, urlPath: string): Promise<PageFile> {
  const root = resolve(folder);
  try {
    const file = resolve(root, `.${decodeURIComponent(urlPath)}`);
    if (!file.startsWith(root + sep)) return missing();
    const type = contentTypes[extname(file).toLowerCase()] ?? 'application/octet-stream';
    const headers: Record<string, string> = {
      'Content-Type': type,
      'Cache-Control': 'no-cache',
      'X-Content-Type-Options': 'nosniff',
    };
    if (type.startsWith('text/html')) headers['Content-Security-Policy'] = policyOf(relative(root, file));
    return { status: 200, headers, body: new Uint8Array(await readFile(file)) };
  } catch (error) {
    const code = (error as NodeJS.ErrnoException).code;
    const isBadPath = error instanceof URIError || code === 'ERR_INVALID_ARG_VALUE';
    if (isBadPath || code === 'ENOENT' || code === 'EISDIR' || code === 'ENOTDIR') return missing();
    throw error;
  }
}
