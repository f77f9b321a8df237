import vue from '@vitejs/plugin-vue';
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import unocss from 'unocss/vite';
import { loadEnv } from 'vite';
import { defineConfig } from 'vitest/config';

/** Origins of the pages that the sign-in by phone shows in a frame: the code, then the service's own answer. */
const framedOrigins = (env: Record<string, string>) =>
  env.VITE_QR_LOGIN_URL
    ? [env.VITE_QR_LOGIN_URL, env.VITE_API_URL].flatMap((url) => (url ? [new URL(url).origin] : []))
    : [];

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Tests that put other modules in place of real ones: only these need modules of their own. */
const mockingTests = () =>
  ['src', 'host', 'simulator', 'scripts']
    .flatMap((folder) =>
      readdirSync(at(folder), { recursive: true }).map((file) => `${folder}/${String(file)}`),
    )
    .filter((file) => file.endsWith('.test.ts') && readFileSync(at(file), 'utf8').includes('vi.mock('))
    .map((file) => file.replaceAll('\\', '/'));

// `--mode simulate` builds the page around the simulated devices; the shipped page never contains them.
export default defineConfig(({ mode }) => {
  const simulated = mode === 'simulate';
  const mocking = mode === 'test' ? mockingTests() : [];
  return {
    base: './',
    publicDir: 'public',
    resolve: { alias: { '@': at('./src'), '~sim': at('./simulator') } },
    plugins: [
      vue(),
      unocss(),
      {
        name: 'framed-pages',
        transformIndexHtml: (html) =>
          html.replace(
            "frame-src 'self'",
            ["frame-src 'self'", ...framedOrigins(loadEnv(mode, '.'))].join(' '),
          ),
      },
      {
        name: 'simulated-devices',
        // Before the build looks for the page's entry.
        transformIndexHtml: {
          order: 'pre',
          handler: (html) => (simulated ? html.replace('/src/main.ts', '/simulator/page.ts') : html),
        },
      },
    ],
    // Texts come from `t`: no components, directives or older interface of the translation library.
    define: { __VUE_I18N_FULL_INSTALL__: false, __VUE_I18N_LEGACY_API__: false },
    build: {
      // Every Chromium knows it.
      modulePreload: { polyfill: false },
      outDir: simulated ? 'dist/simulate' : 'dist/page',
      emptyOutDir: true,
      chunkSizeWarningLimit: 900,
    },
    server: { host: '127.0.0.1', port: 5173 },
    test: {
      environment: 'happy-dom',
      setupFiles: ['tests/setup.ts'],
      // Most files share the modules that others have loaded: three times as fast.
      projects: [
        {
          extends: true,
          test: {
            name: 'shared',
            isolate: false,
            include: ['{src,host,simulator,scripts}/**/*.test.ts'],
            exclude: mocking,
          },
        },
        { extends: true, test: { name: 'mocking', include: mocking } },
      ],
    },
  };
});
