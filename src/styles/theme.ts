import type { GlobalThemeOverrides } from 'naive-ui';

const brandColor = '#ff6000';

/**
 * How a view is styled: white text stands on `--accent`, accented text is `--accent-text`, lines and marks are
 * `rgb(var(--primary-color))`. Text is 14 px, notes `--small`, headings `h2`; what is off has the opacity `--off`.
 * `base.css` has the shared classes: `keyboard-view` (keys above panes), `pane` (a box), `pane column` with a
 * `scroll` inside (the heading stays).
 *
 * Every colour of the program that is not a key light's. `App` writes the surfaces into style variables
 * (`panel` becomes `--panel`), and the interface kit's theme is made from the same values.
 */
export const surfaces = {
  light: {
    page: '#f1f2f4',
    panel: '#ffffff',
    raised: '#f6f7f9',
    line: '#e3e5ea',
    text: '#1c1e24',
    'text-soft': '#5c6270',
    'text-faint': '#676d7b',
    accent: '#cc4b00',
    'accent-hover': '#b84400',
    'accent-soft': 'rgba(255, 96, 0, 0.1)',
    'accent-text': '#ad4000',
    scroll: '#c3c7d0',
    case: 'linear-gradient(180deg, #dfe2e8, #cdd1d9)',
    'case-edge': '#b9bec8',
    cap: 'linear-gradient(180deg, #ffffff, #f4f5f8)',
    'cap-side': '#d3d7df',
    'cap-edge': '#b5bac5',
    'cap-text': '#262931',
    shadow: '0 1px 2px rgba(20, 24, 33, 0.05), 0 6px 20px rgba(20, 24, 33, 0.05)',
    good: '#15803d',
    bad: '#b71c1c',
  },
  dark: {
    page: '#121317',
    panel: '#1b1d22',
    raised: '#24262d',
    line: '#30333b',
    text: '#eceef2',
    'text-soft': '#a6acb9',
    'text-faint': '#9ba1ae',
    accent: '#cc4b00',
    'accent-hover': '#b84400',
    'accent-soft': 'rgba(255, 120, 40, 0.16)',
    'accent-text': '#ff9a5c',
    scroll: '#4a4e59',
    case: 'linear-gradient(180deg, #26282f, #1d1f25)',
    'case-edge': '#0c0d10',
    cap: 'linear-gradient(180deg, #42454f, #383b44)',
    'cap-side': '#2a2c33',
    'cap-edge': '#17181c',
    'cap-text': '#f0f1f4',
    shadow: '0 1px 2px rgba(0, 0, 0, 0.3), 0 8px 24px rgba(0, 0, 0, 0.25)',
    good: '#4ade80',
    bad: '#f87171',
  },
} as const;

export const radius = '8px';

/** The kit's accented button; disabled, it is grey, whatever it warned of. */
function filledButton(surface: (typeof surfaces)[keyof typeof surfaces]) {
  const states = {
    '': surface.accent,
    Hover: surface['accent-hover'],
    Focus: surface['accent-hover'],
    Pressed: surface['accent-hover'],
  };
  const enabled = Object.entries(states).flatMap(([state, color]) => [
    [`color${state}Primary`, color],
    [`textColor${state}Primary`, '#fff'],
    [`border${state}Primary`, `1px solid ${color}`],
  ]);
  const disabled = ['Primary', 'Error', 'Warning'].flatMap((type) => [
    [`colorDisabled${type}`, surface.line],
    [`textColorDisabled${type}`, surface['text-soft']],
    [`borderDisabled${type}`, `1px solid ${surface.line}`],
  ]);
  return Object.fromEntries([...enabled, ...disabled]) as Record<string, string>;
}

export function themeOverridesOf(isDark: boolean): GlobalThemeOverrides {
  const surface = surfaces[isDark ? 'dark' : 'light'];
  return {
    common: {
      primaryColor: surface['accent-text'],
      primaryColorHover: surface['accent-text'],
      primaryColorSuppl: surface['accent-text'],
      primaryColorPressed: surface['accent-text'],
      errorColor: surface.bad,
      errorColorHover: surface.bad,
      errorColorSuppl: surface.bad,
      errorColorPressed: surface.bad,
      fontFamily: 'inherit',
      borderRadius: radius,
      bodyColor: surface.page,
      cardColor: surface.panel,
      modalColor: surface.panel,
      popoverColor: isDark ? surface.raised : surface.panel,
      tableColor: surface.panel,
      borderColor: surface.line,
      dividerColor: surface.line,
      textColorBase: surface.text,
      textColor1: surface.text,
      textColor2: surface.text,
      textColor3: surface['text-soft'],
      placeholderColor: surface['text-faint'],
    },
    Button: {
      ...filledButton(surface),
      // Without the kit's half transparency, which takes the contrast from every text.
      opacityDisabled: '1',
      textColorDisabled: surface['text-faint'],
      textColorTextDisabled: surface['text-faint'],
    },
    Card: { borderRadius: radius },
    Checkbox: { border: `1px solid ${surface['text-faint']}` },
    Dialog: { borderRadius: radius },
    Radio: {
      opacityDisabled: '0.8',
      buttonColor: surface.raised,
      buttonBorderColor: surface.line,
      buttonColorActive: surface['accent-soft'],
      buttonTextColorActive: surface['accent-text'],
      buttonBorderColorActive: brandColor,
      dotColorActive: brandColor,
      boxShadow: `inset 0 0 0 1px ${surface['text-faint']}`,
    },
    Slider: { fillColor: brandColor, fillColorHover: brandColor },
    Switch: { railColor: surface.scroll, railColorActive: brandColor },
  };
}

/** The style variables of a theme, and the accent colour as numbers for `rgba(var(--primary-color), …)`. */
export function applyStyleVariables(isDark: boolean) {
  const { style } = document.body;
  const channels = [1, 3, 5].map((at) => Number.parseInt(brandColor.slice(at, at + 2), 16));
  style.setProperty('--primary-color', channels.join(','));
  style.setProperty('--radius', radius);
  for (const [name, value] of Object.entries(surfaces[isDark ? 'dark' : 'light']))
    style.setProperty(`--${name}`, value);
}
