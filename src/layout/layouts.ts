import type { LayoutName } from '@/config/layoutNames';

interface Layout {
  /** Views that fill the window here, besides those that do in every layout. */
  fillsWindow: string[];
  /** Views that it offers for every device. */
  extraRoutes: string[];
}

/** Where layouts differ. Frame and views of each are found in the folders of its name. */
export const layouts: Record<LayoutName, Layout> = {
  classic: { fillsWindow: ['settings', 'mouseSettings'], extraRoutes: [] },
  tech: { fillsWindow: [], extraRoutes: ['profiles'] },
};
