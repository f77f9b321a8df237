import type { Component } from 'vue';
import type { RouteRecordRaw } from 'vue-router';
import { build } from '@/config/build';
import { layouts, type LayoutName } from '@/layout/layouts';

interface RouteEntry {
  path: string;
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

const views = import.meta.glob<Component>(
  ['../views/*/*/index.vue', '../views/*/mouse/*/index.vue', '../views/*/_suppliers/*/*/index.vue'],
  { import: 'default' },
);
const frames = import.meta.glob<Component>('../layout/*/index.vue', { import: 'default' });

/** A view that a layout lacks has a route all the same, which shows nothing. */
const nothing: ViewLoader = () => Promise.resolve({ render: () => null });

const viewOf = (layout: LayoutName, path: string): ViewLoader =>
  views[`../views/${layout}/${path}/index.vue`] ?? nothing;

/** The build supplier's own view of that name, else the common one. */
export const resolveView = (layout: LayoutName, name: string): ViewLoader =>
  views[`../views/${layout}/_suppliers/${build.supplier}/${name}/index.vue`] ?? viewOf(layout, name);

export function buildRoutes(layout: LayoutName): RouteRecordRaw[] {
  const windowViews = layouts[layout].fillsWindow;
  const fillsWindow = ({ layout: place, name }: RouteEntry) =>
    place === 'empty' || windowViews.includes(name);
  const route = (entry: RouteEntry, path: string): RouteRecordRaw => ({
    path,
    name: entry.name,
    component: viewOf(layout, entry.view ?? entry.name),
  });
  return [
    { path: '/', name: 'home', component: resolveView(layout, 'home') },
    {
      path: '/',
      component: frames[`../layout/${layout}/index.vue`] ?? nothing,
      children: routeList.filter((entry) => !fillsWindow(entry)).map((entry) => route(entry, entry.path)),
    },
    ...routeList
      .filter((entry) => entry.name !== 'home' && fillsWindow(entry))
      .map((entry) => route(entry, `/${entry.path}`)),
    { path: '/:path(.*)*', name: 'NotFound', redirect: '/' },
  ];
}
