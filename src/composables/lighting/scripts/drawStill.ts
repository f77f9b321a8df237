import { createQueue } from '@/utils/queue';
import { defaultValuesOf, type AiLightingPreset } from './preset';
import { openScriptSandbox } from './scriptSandbox';

/** Milliseconds of the animation: by then it has shown what it is about. */
const MOMENT = 2850;
const STEP = 50;
/** Milliseconds that one card may keep the others waiting. */
const PATIENCE = 3000;

const inTurn = createQueue();
const stills = new WeakMap<AiLightingPreset, Promise<ImageBitmap | undefined>>();

async function playTo(moment: number, preset: AiLightingPreset, size: { width: number; height: number }) {
  const sandbox = openScriptSandbox();
  try {
    await sandbox.call('start', { preset, values: defaultValuesOf(preset), ...size });
    const end = performance.now() + PATIENCE;
    for (let now = 0; now < moment && performance.now() < end; now += STEP)
      (await sandbox.call('render', now)).close();
    return await sandbox.call('render', moment);
  } catch {
    // The card does without; whoever chooses this script is told what is wrong with it.
    return undefined;
  } finally {
    sandbox.close();
  }
}

/** A picture of what a light script draws. */
export function drawStill(preset: AiLightingPreset, size: { width: number; height: number }) {
  const still = stills.get(preset) ?? inTurn(() => playTo(MOMENT, preset, size));
  stills.set(preset, still);
  return still;
}
