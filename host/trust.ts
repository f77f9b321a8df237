/** What trust needs to know of a frame; the platform's own frames have it. */
export interface Frame {
  readonly url: string;
  readonly origin: string;
  readonly parent: unknown;
  isDestroyed(): boolean;
}

export interface Trust {
  isTrustedOrigin(origin: string): boolean;
  isStartPage(address: string): boolean;
  isTrustedFrame(frame: Frame | null): boolean;
}

// URL.origin is "null" for every private scheme, so scheme and host are compared themselves.
const siteOf = (address: string) => {
  if (!URL.canParse(address)) return undefined;
  const { protocol, host } = new URL(address);
  return `${protocol}//${host}`;
};

/** HID devices, host messages and the window itself belong to the start page in the main frame alone. */
export function trustIn(startPage: string): Trust {
  const { pathname } = new URL(startPage);
  const site = siteOf(startPage);
  const isTrustedOrigin = (origin: string) => siteOf(origin) === site;
  const isStartPage = (address: string) => isTrustedOrigin(address) && new URL(address).pathname === pathname;
  const isTrustedFrame = (frame: Frame | null) =>
    frame !== null &&
    !frame.isDestroyed() &&
    frame.parent === null &&
    isTrustedOrigin(frame.origin) &&
    isStartPage(frame.url);
  return { isTrustedOrigin, isStartPage, isTrustedFrame };
}
