/** The interface kit's dark theme, which is large; loaded when it is first used. */
export { darkTheme } from 'naive-ui';
