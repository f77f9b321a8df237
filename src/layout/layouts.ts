import type { LayoutName } from '@/config/layoutNames';

interface Layout {
  /** Views that fill the window here, besides those that do in every layout. */
  fillsWindow: string[];
  /** Views that it offers for every device. */
  extraRoutes: string[];
  /** Where toasts cover nothing that is needed next: the middle of a head, or else the lower corner. */
  toasts: 'top' | 'bottom-right';
}

/** Views that have no head, in any layout. */
const headless = ['userInfo', 'keyTest'];

/** Where layouts differ. Frame and views of each are found in the folders of its name. */
export const layouts: Record<LayoutName, Layout> = {
  classic: { fillsWindow: ['settings', 'mouseSettings'], extraRoutes: [], toasts: 'bottom-right' },
  tech: { fillsWindow: [], extraRoutes: ['profiles'], toasts: 'top' },
};

export const toastPlace = (layout: LayoutName, view: unknown) =>
  headless.some((name) => name === view) ? 'bottom-right' : layouts[layout].toasts;
