import * as v from 'valibot';
import { DEFAULT_SPEED, MAX_SPEED, MIN_SPEED } from '@/composables/animations/speed';
import { build } from '@/config/build';
import type { SharedItem } from '@/services/api/community';
import { requireSecureAddress } from '@/utils/trustedDownload';

const TIMEOUT = 60_000;

/** What a shared item holds is no good, however often it is fetched. */
export class BrokenFileError extends Error {}

/** Any address but one where shared files live could be a command to something near the user. */
function isShared(address: string) {
  const originOf = (url: string) =>
    URL.canParse(url, location.href) ? new URL(url, location.href).origin : '';
  const homes = build.sharedFileUrls.length > 0 ? build.sharedFileUrls : [build.apiUrl];
  return address !== '' && homes.map(originOf).includes(originOf(address));
}

/** Fetches what a shared item holds, in parts, so that a file that never ends is left. */
export async function fetchSharedContent(address: string, maxBytes: number, signal?: AbortSignal) {
  if (!isShared(address)) throw new BrokenFileError(`No shared files live at "${address}"`);
  requireSecureAddress(address);
  const timeout = AbortSignal.timeout(TIMEOUT);
  const answer = await fetch(address, {
    credentials: 'omit',
    redirect: 'error',
    signal: signal ? AbortSignal.any([signal, timeout]) : timeout,
  });
  if (!answer.ok || !answer.body) throw new Error(`The shared file answered ${answer.status}`);
  const decoder = new TextDecoder();
  let [text, size] = ['', 0];
  for await (const part of answer.body as unknown as AsyncIterable<Uint8Array>) {
    size += part.length;
    if (size > maxBytes) throw new BrokenFileError('The shared file is larger than any of its kind');
    text += decoder.decode(part, { stream: true });
  }
  try {
    return JSON.parse(text + decoder.decode()) as unknown;
  } catch (error) {
    throw new BrokenFileError('The shared file is no JSON', { cause: error });
  }
}

/** Thousands of frames of colours. */
export const MAX_COLOR_BYTES = 8 * 2 ** 20;

const color = /^(#[\da-f]{3}|#[\da-f]{6}|)$/i;

/** Colours in whole frames of so many lights. */
export const sharedColors = (lightCount: number) =>
  v.object({
    name: v.fallback(v.pipe(v.string(), v.maxLength(200)), ''),
    data: v.pipe(
      v.array(v.string()),
      v.check(
        (data) => data.length > 0 && data.length % lightCount === 0 && data.every((text) => color.test(text)),
      ),
    ),
    speed: v.fallback(
      v.pipe(
        v.number(),
        v.transform((speed) => Math.min(MAX_SPEED, Math.max(MIN_SPEED, speed))),
      ),
      DEFAULT_SPEED,
    ),
  });

/**
 * The id under which a shared thing is kept: its own, so that it is recognised, if it is one that the program gives
 * out. Any other could name another library's things.
 */
export const ownIdOf = (id: string, item: SharedItem) =>
  v.is(v.pipe(v.string(), v.uuid()), id)
    ? id
    : `00000000-0000-4000-8000-${String(item.id)
        .replace(/[^\da-f]/g, '')
        .padStart(12, '0')
        .slice(-12)}`;
