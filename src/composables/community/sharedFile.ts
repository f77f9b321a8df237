import * as v from 'valibot';
import { requireSecureAddress } from '@/utils/trustedDownload';

/** Enough for a long animation of pictures. */
const MAX_BYTES = 64 * 2 ** 20;
const TIMEOUT = 60_000;

/** Fetches the content of a shared item, in parts, so that one that never ends is left. */
export async function fetchSharedContent(address: string): Promise<unknown> {
  requireSecureAddress(address);
  const answer = await fetch(address, { credentials: 'omit', signal: AbortSignal.timeout(TIMEOUT) });
  if (!answer.ok || !answer.body) throw new Error(`The shared file answered ${answer.status}`);
  const decoder = new TextDecoder();
  let [text, size] = ['', 0];
  for await (const part of answer.body as unknown as AsyncIterable<Uint8Array>) {
    size += part.length;
    if (size > MAX_BYTES) throw new Error('The shared file is too large');
    text += decoder.decode(part, { stream: true });
  }
  return JSON.parse(text + decoder.decode());
}

const color = v.pipe(v.string(), v.regex(/^(#[\da-f]{3}|#[\da-f]{6}|)$/i));
const name = v.pipe(v.string(), v.maxLength(200));

/** Colours in whole frames of so many lights; a senseless speed is refused with the rest. */
export const sharedColors = (lightCount: number) =>
  v.object({
    name,
    data: v.pipe(
      v.array(color),
      v.check(({ length }) => length > 0 && length % lightCount === 0),
    ),
    speed: v.pipe(v.number(), v.minValue(50), v.maxValue(104)),
  });

/**
 * The id under which a shared thing is kept: its own, so that it is recognised, if it is one that the program gives
 * out. Any other could name another library's things.
 */
export const ownIdOf = (id: unknown, itemId: string) =>
  v.is(v.pipe(v.string(), v.uuid()), id)
    ? id
    : `00000000-0000-4000-8000-${itemId
        .replace(/[^\da-f]/g, '')
        .padStart(12, '0')
        .slice(-12)}`;
