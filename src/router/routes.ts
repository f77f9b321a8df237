/*
 * Turns one fixed list of pages into the vue-router routes of a layout. The globs yield tables of
 * lazy loaders by file path, resolveView picks a loader from them, and buildRoutes drops the pages
 * that have none. What remains is split into routes of their own and children of the layout's
 * frame.
 */
import type { Component } from 'vue';
import type { RouteRecordRaw } from 'vue-router';
import { build } from '@/config/build';
import type { LayoutName } from '@/config/layoutNames';
import { layouts } from '@/layout/layouts';

interface RouteEntry {
  path: string;
  /**
   * Also the folder of the view unless another is given, and what the router guard looks for among
   * the routes that a device offers; a new name has to be changed in all these places.
   */
  name: string;
  /** `sider` views stand inside the layout frame, `empty` ones fill the window. */
  layout: 'sider' | 'empty';
  /** Path under the layout's views folder, where it isn't the name. */
  view?: string;
}

type ViewLoader = () => Promise<Component>;

export const routeList: RouteEntry[] = [
  { path: '/', name: 'home', layout: 'empty' },
  { path: 'custom-keys', name: 'customKeys', layout: 'sider' },
  { path: 'lighting', name: 'lighting', layout: 'sider' },
  { path: 'macro', name: 'macro', layout: 'sider' },
  { path: 'performance', name: 'performance', layout: 'sider' },
  { path: 'trigger', name: 'trigger', layout: 'sider' },
  { path: 'advanced-keys', name: 'advancedKeys', layout: 'sider' },
  { path: 'led', name: 'led', layout: 'sider' },
  { path: 'tft', name: 'tft', layout: 'sider' },
  { path: 'community', name: 'community', layout: 'sider' },
  { path: 'user-info', name: 'userInfo', layout: 'empty' },
  { path: 'settings', name: 'settings', layout: 'sider' },
  { path: 'profiles', name: 'profiles', layout: 'sider' },
  { path: 'key-test', name: 'keyTest', layout: 'empty' },
  { path: 'mouse/keys', name: 'mouseKeys', layout: 'sider', view: 'mouse/keys' },
  { path: 'mouse/dpi', name: 'mouseDpi', layout: 'sider', view: 'mouse/dpi' },
  { path: 'mouse/lighting', name: 'mouseLighting', layout: 'sider', view: 'mouse/lighting' },
  { path: 'mouse/parameter', name: 'mouseParameter', layout: 'sider', view: 'mouse/parameter' },
  { path: 'mouse/macro', name: 'mouseMacro', layout: 'sider', view: 'mouse/macro' },
  { path: 'mouse/settings', name: 'mouseSettings', layout: 'sider', view: 'mouse/settings' },
];

/**
 * Vite resolves these patterns at build time, so they must be literals, and resolveView must build
 * its keys in just this form. A star doesn't cross a slash, hence the second pattern for the
 * deeper mouse views.
 */
const views = import.meta.glob<Component>(
  ['../views/*/*/index.vue', '../views/*/mouse/*/index.vue', '../views/*/_suppliers/*/*/index.vue'],
  { import: 'default' },
);
const frames = import.meta.glob<Component>('../layout/*/index.vue', { import: 'default' });

/** The build supplier's own view of that name, else the common one. */
export const resolveView = (layout: LayoutName, name: string): ViewLoader | undefined =>
  views[`../views/${layout}/_suppliers/${build.supplier}/${name}/index.vue`] ??
  views[`../views/${layout}/${name}/index.vue`];

/** The routes of a layout; a view that it lacks has none. */
export function buildRoutes(layout: LayoutName): RouteRecordRaw[] {
  const { fillsWindow } = layouts[layout];
  const offered = routeList.flatMap(({ view, ...entry }) => {
    const component = resolveView(layout, view ?? entry.name);
    // A layout can take a sider view out of its frame by naming it in fillsWindow; it then becomes
    // a route of its own.
    const isInFrame = entry.layout === 'sider' && !fillsWindow.includes(entry.name);
    return component ? [{ ...entry, component, isInFrame }] : [];
  });
  // Children keep their relative path under the frame, while the others get exactly one leading
  // slash: key-test becomes /key-test, and / stays as it is.
  const routesOf = (place: boolean): RouteRecordRaw[] =>
    offered
      .filter(({ isInFrame }) => isInFrame === place)
      .map(({ path, name, component }) => ({
        path: place ? path : path.replace(/^\/?/, '/'),
        name,
        component,
      }));
  const frame = frames[`../layout/${layout}/index.vue`];
  // Home and the frame share the path /, so home is added first to win the match. Unknown paths
  // lead home, as do those of pages that the layout lacks.
  return [
    ...routesOf(false),
    ...(frame ? [{ path: '/', component: frame, children: routesOf(true) }] : []),
    { path: '/:path(.*)*', name: 'NotFound', redirect: '/' },
  ];
}
