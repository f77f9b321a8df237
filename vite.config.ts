import vue from '@vitejs/plugin-vue';
import { fileURLToPath } from 'node:url';
import unocss from 'unocss/vite';
import { loadEnv } from 'vite';
import { defineConfig } from 'vitest/config';
import { layoutNames } from './src/config/layoutNames.ts';

/** Origins of the pages that the sign-in by phone shows in a frame: the code, then where it leads. */
const framedOrigins = (env: Record<string, string>) =>
  env.VITE_QR_LOGIN_URL
    ? [env.VITE_QR_LOGIN_URL, env.VITE_API_URL, env.VITE_QR_RETURN_URL].flatMap((url) =>
        url ? [new URL(url).origin] : [],
      )
    : [];

function checkLayout({ VITE_LAYOUT: name }: Record<string, string>) {
  if (name && !layoutNames.some((known) => known === name))
    throw new Error(`VITE_LAYOUT is "${name}", but must be one of: ${layoutNames.join(', ')}`);
}

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Work that goes on by itself, and stand-ins for modules, would reach into the next test file. */
const livelyTests = 'src/{composables,devices,services}/**/*.test.ts';

// `--mode simulate` builds the page around the simulated devices; the shipped page never contains them.
export default defineConfig(({ mode }) => {
  const simulated = mode === 'simulate';
  const env = loadEnv(mode, '.');
  checkLayout(env);
  return {
    base: './',
    publicDir: 'public',
    resolve: { alias: { '@': at('./src'), '~sim': at('./simulator') } },
    plugins: [
      // Neither the program nor its interface kit describes components by options.
      vue({ features: { optionsAPI: false } }),
      unocss({ inspector: false }),
      {
        name: 'framed-pages',
        transformIndexHtml: (html) =>
          html.replace("frame-src 'self'", ["frame-src 'self'", ...framedOrigins(env)].join(' ')),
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
    // Texts come from `t`, which fills them itself: no components, directives, older interface or compiler of texts.
    define: {
      __VUE_I18N_FULL_INSTALL__: false,
      __VUE_I18N_LEGACY_API__: false,
      __INTLIFY_DROP_MESSAGE_COMPILER__: true,
      __INTLIFY_PROD_DEVTOOLS__: false,
    },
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
      // A busy computer may take long; see also the patience in the set-up.
      testTimeout: 30_000,
      hookTimeout: 30_000,
      // The others share the modules that are loaded already, which is quicker.
      projects: [
        {
          extends: true,
          test: {
            name: 'quiet',
            isolate: false,
            include: ['{src,host,simulator,scripts}/**/*.test.ts'],
            exclude: [livelyTests],
          },
        },
        { extends: true, test: { name: 'lively', include: [livelyTests] } },
      ],
    },
  };
});
