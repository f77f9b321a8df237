import type { DeviceInfo } from '@/records/deviceRecord';
import { createPictureReader } from '@/utils/gif/tftFrames';
import { rgbaToRgb565Frame, transformRgb565Frames } from '@/utils/pixels';
import { waitMs } from '@/utils/timing';
import type { TftFrameData } from './library';
import type { TftScreen } from './tftScreen';

/** The table of delays counts the frames in one byte. */
const COUNTABLE_FRAMES = 255;
/** Of screens that don't tell how many frames they take. */
const USUAL_FRAMES = 100;

/** As many frames as the screen takes. */
export const tftFrameLimitOf = ({ tftMaxFrames }: Partial<DeviceInfo>) =>
  Math.min(tftMaxFrames || USUAL_FRAMES, COUNTABLE_FRAMES);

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

/** The same for an animation, which some screens want turned or mirrored. */
export const encodeTftAnimation = async (
  frames: TftFrameData[],
  screen: TftScreen,
  info: Partial<DeviceInfo>,
) =>
  transformRgb565Frames(
    await encodeTftFrames(frames, screen, info),
    screen.width,
    screen.height,
    screen.dataTransform,
  );
