import vue from '@vitejs/plugin-vue';
import { fileURLToPath } from 'node:url';
import unocss from 'unocss/vite';
import { defineConfig } from 'vitest/config';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

// `--mode simulate` builds the page around the simulated devices; the shipped page never contains them.
export default defineConfig(({ mode }) => {
  const simulated = mode === 'simulate';
  return {
    base: './',
    publicDir: 'public',
    resolve: { alias: { '@': at('./src'), '~sim': at('./simulator') } },
    plugins: [
      vue(),
      unocss(),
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
      include: ['{src,host,simulator,scripts}/**/*.test.ts'],
      setupFiles: ['tests/setup.ts'],
    },
  };
});
