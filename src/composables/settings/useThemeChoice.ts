import { storeToRefs } from 'pinia';
import { nextTick } from 'vue';
import type { TextKey } from '@/locales/textKey';
import { useAppStore, type ThemeMode } from './appStore';

export const themeList: { name: TextKey; value: ThemeMode; icon: string }[] = [
  { name: 'themeBright', value: 'light', icon: 'i-carbon:sun' },
  { name: 'themeDark', value: 'dark', icon: 'i-carbon:moon' },
  { name: 'themeWin', value: 'auto', icon: 'i-carbon:laptop' },
];

/** The theme changes in a circle around the click: the bright page grows out of it, or shrinks into it. */
export function useThemeChoice() {
  const app = useAppStore();
  const { themeMode: activeTheme } = storeToRefs(app);

  async function handleThemeClick(at: Pick<MouseEvent, 'clientX' | 'clientY'>, theme: ThemeMode) {
    if (theme === activeTheme.value) return;
    if (theme !== 'light') await app.loadDarkToolkit();
    const change = () => {
      activeTheme.value = theme;
      return nextTick();
    };
    const isCalm = window.matchMedia('(prefers-reduced-motion: reduce)').matches;
    if (!('startViewTransition' in document) || isCalm) {
      await change();
      return;
    }
    const { clientX: x, clientY: y } = at;
    const radius = Math.hypot(Math.max(x, innerWidth - x), Math.max(y, innerHeight - y));
    const circles = [`circle(0 at ${x}px ${y}px)`, `circle(${radius}px at ${x}px ${y}px)`];
    // A next click, or a hidden window, skips the animation; the theme has changed all the same.
    const isAnimated = await document.startViewTransition(change).ready.then(
      () => true,
      () => false,
    );
    if (!isAnimated) return;
    const isDark = document.documentElement.classList.contains('dark');
    document.documentElement.animate(
      { clipPath: isDark ? circles.toReversed() : circles },
      {
        duration: 300,
        easing: 'ease-in',
        fill: 'forwards',
        pseudoElement: `::view-transition-${isDark ? 'old' : 'new'}(root)`,
      },
    );
  }

  return { themeList, activeTheme, handleThemeClick };
}
