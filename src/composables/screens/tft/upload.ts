import { mayCutFrames } from '@/composables/animations/mayCutFrames';
import type { OnProgress } from '@/composables/animations/useLongWork';
import { t } from '@/i18n';
import { joinTexts } from '@/i18n/joinTexts';
import { sendReport, sendStep } from '@/protocol/sendReport';
import type { DeviceInfo } from '@/records/deviceRecord';
import { createPictureReader } from '@/utils/gif/tftFrames';
import { rgbaToRgb565Frame, transformRgb565Frames } from '@/utils/pixels';
import { waitMs } from '@/utils/timing';
import { mayReachTwin } from '../mayReachTwin';
import type { TftFrameData } from './library';
import type { TftScreen } from './tftScreen';

/** The table of delays counts the frames in one byte. */
export const COUNTABLE_FRAMES = 255;
/** Of screens that don't tell how many frames they take. */
const USUAL_FRAMES = 100;

/** As many frames as the screen takes. */
export const tftFrameLimitOf = ({ tftMaxFrames }: Partial<DeviceInfo>) =>
  Math.min(tftMaxFrames || USUAL_FRAMES, COUNTABLE_FRAMES);

/** Asks before frames beyond `limit` are left out. */
export const mayCutTftFrames = (count: number, limit: number) =>
  mayCutFrames(count, limit, joinTexts(t('screen_text11'), limit, t('screen_text12')));

/** The pixels of pictures as the screen takes them. */
export async function encodeTftFrames(
  frames: TftFrameData[],
  { width, height }: TftScreen,
  { tftColorByteOrder }: Partial<DeviceInfo>,
) {
  const pixelsOf = createPictureReader(width, height);
  const frameSize = width * height * 2;
  const bytes = new Uint8Array(frames.length * frameSize);
  for (const [index, { dataUrl }] of frames.entries()) {
    bytes.set(rgbaToRgb565Frame(await pixelsOf(dataUrl), tftColorByteOrder), index * frameSize);
    // Between two frames the page gets its turn.
    await waitMs(0);
  }
  return bytes;
}

/** Sends an animation to one of the screen's places; some screens want it turned or mirrored. */
export async function uploadTftAnimation(
  deviceId: string,
  frames: TftFrameData[],
  screen: TftScreen,
  info: Partial<DeviceInfo>,
  onProgress: OnProgress,
  place = 1,
) {
  if (await mayReachTwin(deviceId)) return false;
  if ((screen.builtInCount ?? 1) > 1) await sendStep('setTftBuiltInIndex', deviceId, place);
  const pixels = await encodeTftFrames(frames, screen, info);
  const bytes = transformRgb565Frames(pixels, screen.width, screen.height, screen.dataTransform);
  const delays = frames.map(({ delay }) => delay);
  return sendReport('setTftUserAnimation', deviceId, delays, bytes, onProgress);
}
