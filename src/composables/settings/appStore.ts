/*
 * Holds the language and theme of the program and passes them on to the control toolkit, the host
 * and the root element. The theme goes from the stored mode and the system's preference to
 * wantsDark, and from there to theme, which follows once the dark controls are loaded. Everything
 * visible depends on theme, not on wantsDark.
 */
import { usePreferredDark } from '@vueuse/core';
import type { GlobalTheme, NDateLocale, NLocale } from 'naive-ui';
import { defineStore } from 'pinia';
import { computed, ref, shallowRef, watch, watchEffect } from 'vue';
import { build } from '@/config/build';
import { loadLocale, shownLocale, storedLocale } from '@/i18n';
import { getLanguage, type LanguageKey } from '@/i18n/languages';
import { applyStyleVariables, themeOverridesOf } from '@/styles/theme';
import { usePersistedRef } from '@/store/persisted';

export type ThemeMode = 'auto' | 'dark' | 'light';

/** Language and theme of the program. */
export const useAppStore = defineStore('app', () => {
  const locale = storedLocale;
  const toolkitLocale = shallowRef<NLocale | null>(null);
  const toolkitDateLocale = shallowRef<NDateLocale | null>(null);
  watch(
    shownLocale,
    async (key) => {
      const texts = await getLanguage(key).toolkit?.();
      // Texts load asynchronously; if the language changed meanwhile, the late ones must not
      // replace those of the newer choice.
      if (key !== shownLocale.value) return;
      toolkitLocale.value = texts?.[0].default ?? null;
      toolkitDateLocale.value = texts?.[1].default ?? null;
    },
    { immediate: true },
  );

  const themeMode = usePersistedRef<ThemeMode>('theme', 'auto');
  // Running at once also tells the host the stored mode at the start, where there is a host
  // bridge.
  watch(themeMode, (mode) => globalThis.hostBridge?.setTheme(mode), { immediate: true });
  const prefersDark = usePreferredDark();
  const wantsDark = computed(
    () => themeMode.value === 'dark' || (themeMode.value === 'auto' && prefersDark.value),
  );
  // In a dark start this is true from the beginning, while toolkitTheme stays null until the
  // import is done.
  const theme = ref(wantsDark.value);
  const darkToolkit = shallowRef<GlobalTheme>();
  const loadDarkToolkit = async () => {
    // Once loaded, the theme is kept and not imported again.
    darkToolkit.value ??= (await import('@/styles/darkToolkit')).darkTheme;
  };
  /** The kit's dark controls are there first, so that the page changes as a whole. */
  watch(
    wantsDark,
    async (isDark) => {
      if (isDark && !darkToolkit.value) await loadDarkToolkit();
      // Read anew instead of using isDark, because the user may have gone back to light during the
      // import.
      theme.value = wantsDark.value;
    },
    { immediate: true, flush: 'sync' },
  );
  const toolkitTheme = computed(() => (theme.value ? (darkToolkit.value ?? null) : null));
  const themeOverrides = computed(() => themeOverridesOf(theme.value));

  const root = document.documentElement;
  root.dataset.theme = build.layout;
  watchEffect(
    () => {
      root.classList.toggle('dark', theme.value);
      root.classList.toggle('light', !theme.value);
      applyStyleVariables(theme.value);
    },
    { flush: 'sync' },
  );
  const shownTheme = [theme, toolkitTheme];
  // Set synchronously, so the class is on the root before the browser works out the new colours;
  // it goes away after the components have updated.
  watch(shownTheme, () => root.classList.add('new-theme'), { flush: 'sync' });
  watch(
    shownTheme,
    () => {
      // Styles that are worked out under the class begin no transition.
      void root.offsetHeight;
      root.classList.remove('new-theme');
    },
    { flush: 'post' },
  );

  /** Keeps the chosen key even when its catalogue can't be loaded now; a later start tries again. */
  async function setLocale(key: LanguageKey) {
    // Set before the loading, so a failure there can't lose the choice.
    locale.value = key;
    await loadLocale(key);
  }

  return {
    locale,
    toolkitLocale,
    toolkitDateLocale,
    theme,
    themeMode,
    toolkitTheme,
    themeOverrides,
    loadDarkToolkit,
    setLocale,
  };
});
