import { until } from '@vueuse/core';
import type { App } from 'vue';
import { createRouter, createWebHashHistory, type RouteLocationNormalized, type Router } from 'vue-router';
import { build } from '@/config/build';
import { isCurrentDeviceRead } from '@/devices/completeRead';
import { useHidDevicesStore } from '@/devices/store';
import { layouts } from '@/layout/layouts';
import { withdrawQuestions } from '@/shell/confirm';
import { removeToastsSoon } from '@/shell/toasts';
import { hasUnsavedWork, mayLeave } from '@/shell/unsavedWork';
import { buildRoutes } from './routes';

const TOAST_LIFE_AFTER_NAVIGATION = 2000;

const alwaysAllowedPaths = ['/', '/key-test'];

export const router = createRouter({ history: createWebHashHistory(), routes: buildRoutes(build.layout) });

/** Begins to load a view's code; the navigation that shows the view reports what fails. */
function preload({ matched }: RouteLocationNormalized) {
  for (const { components } of matched) {
    const load = components?.default;
    if (typeof load === 'function') void (load as () => Promise<unknown>)().catch(() => {});
  }
}

/** Who stays to save something after its device went has nothing more to do on the page once it is saved. */
async function goHomeWhenSaved(guarded: Router) {
  await until(hasUnsavedWork).toBe(false);
  if (!isCurrentDeviceRead()) await guarded.replace('/');
}

/** A view opens only for a current device that was read and whose record offers it; anything else leads home. */
export function setupRouterGuard(guarded: Router) {
  guarded.beforeEach(async (to, from) => {
    const store = useHidDevicesStore();
    if (!from.name) {
      preload(to);
      await store.initialize();
    }
    const isHome = to.path === '/';
    if (store.firmwareCorruptedDeviceId && !isHome) return '/';
    if (alwaysAllowedPaths.includes(to.path)) return true;
    if (!isCurrentDeviceRead()) return '/';
    const entry = store.currentDevice;
    const offered =
      (entry?.deviceType === 'mouse' ? entry.mouseConfig : entry?.keyboardConfig)?.routesName ?? [];
    return [...offered, ...layouts[build.layout].extraRoutes].includes(String(to.name)) ? true : '/';
  });
  guarded.beforeResolve(async (to, from) => {
    if (to.name === from.name || (await mayLeave())) return true;
    if (!isCurrentDeviceRead()) void goHomeWhenSaved(guarded);
    return false;
  });
  guarded.afterEach(() => {
    withdrawQuestions();
    removeToastsSoon(TOAST_LIFE_AFTER_NAVIGATION);
  });
  guarded.onError((error) => console.error('The navigation failed', error));
}

export function installRouter(app: App) {
  setupRouterGuard(router);
  app.use(router);
}
