/**
 * Matches the browser's user agent in any letter case.
 */
export const isWindows = () => /windows|win32/i.test(navigator.userAgent);
