import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, type InlineConfig } from 'vite';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

const buildHostFile = (entry: string, output: string) =>
  build({
    root,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias: { '@': join(root, 'src') } },
    build: {
      ssr: join('host', entry),
      outDir: join('dist', 'host'),
      emptyOutDir: false,
      target: 'node22',
      rolldownOptions: { external: ['electron'], output: { format: 'cjs', entryFileNames: output } },
    },
  });

const buildPage = (mode: string, config: InlineConfig = {}) =>
  build({ root, mode, logLevel: 'warn', ...config });

/** Builds the page around the simulated devices into a folder of the caller's. */
export const buildSimulated = (outDir: string) => buildPage('simulate', { build: { outDir } });

const pageSources = ['src', 'public', 'index.html', 'package-lock.json', 'uno.config.ts', 'vite.config.ts'];

/** What can be built into dist/, each with the files that it is made of. */
const products = {
  page: { sources: pageSources, build: () => buildPage('production') },
  simulate: { sources: [...pageSources, 'simulator'], build: () => buildPage('simulate') },
  host: {
    sources: ['host', 'src/config/build.ts', 'package-lock.json', 'scripts/build.ts'],
    // One at a time: a preload script must not share a chunk with anything.
    build: async () => {
      await buildHostFile('electron.ts', 'main.cjs');
      await buildHostFile('preload.ts', 'preload.cjs');
    },
  },
};
export type Product = keyof typeof products;

function stateOf(path: string): string[] {
  const { mtimeMs, size } = statSync(path);
  return statSync(path).isDirectory()
    ? readdirSync(path).flatMap((name) => stateOf(join(path, name)))
    : [`${path} ${mtimeMs} ${size}`];
}

/** Changes with every source file and every setting that the build takes in. */
function fingerprint(sources: string[]) {
  const dotEnv = readdirSync(root).filter((name) => name.startsWith('.env'));
  const files = [...sources, ...dotEnv].flatMap((source) => stateOf(join(root, source)));
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'));
  return createHash('sha256')
    .update(JSON.stringify([files, settings.toSorted()]))
    .digest('hex');
}

export async function buildProduct(name: Product) {
  const product = products[name];
  const state = fingerprint(product.sources);
  await product.build();
  mkdirSync(join(root, 'dist'), { recursive: true });
  writeFileSync(join(root, 'dist', `${name}.built`), state);
}

/** Builds what has changed since its last build. */
export async function buildStale(...names: Product[]) {
  for (const name of names) {
    const stamp = join(root, 'dist', `${name}.built`);
    const isFresh =
      existsSync(join(root, 'dist', name)) &&
      existsSync(stamp) &&
      readFileSync(stamp, 'utf8') === fingerprint(products[name].sources);
    if (isFresh) continue;
    console.log(`Building the ${name === 'simulate' ? 'page with simulated devices' : name}...`);
    await buildProduct(name);
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await buildProduct('page');
  await buildProduct('host');
}
