import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { buildStale, root } from './build.ts';

interface Measurement {
  name: string;
  /** What the figure should stay below or near, in words. */
  aim: string;
  measure(): string | Promise<string>;
}

/** The scripts that the browser loads before it shows anything: the entry and what it imports outright. */
function firstViewScripts() {
  const page = join(root, 'dist', 'page');
  const html = readFileSync(join(page, 'index.html'), 'utf8');
  const references = html.matchAll(/<(?:script|link rel="modulepreload")[^>]*(?:src|href)="([^"]+\.js)"/g);
  return [...references].map(([, path]) => readFileSync(join(page, path!)));
}

const kilobytes = (bytes: number) => `${(bytes / 1000).toFixed(0)} kB`;

const measurements: Measurement[] = [
  {
    name: 'first view: script',
    aim: 'small',
    measure() {
      const scripts = firstViewScripts();
      const size = scripts.reduce((sum, script) => sum + script.length, 0);
      const packed = scripts.reduce((sum, script) => sum + gzipSync(script).length, 0);
      return `${kilobytes(size)} (${kilobytes(packed)} packed) in ${scripts.length} files`;
    },
  },
];

await buildStale('page');
const rows: Record<string, { measured: string; aim: string }> = {};
for (const { name, aim, measure } of measurements) rows[name] = { measured: await measure(), aim };
console.table(rows);
