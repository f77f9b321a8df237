import type { Platform } from './platform.ts';

/** Hands web addresses to the system's browser and drops every other kind. */
export function openExternalIfHttp({ shell }: Platform, address: string) {
  if (!/^https?:\/\//i.test(address)) return;
  shell.openExternal(address).catch((error: unknown) => console.error('The link did not open:', error));
}
