import * as v from 'valibot';
import { build } from '@/config/build';
import { downloadFile } from '@/shell/files';
import { requireSecureAddress } from '@/utils/trustedDownload';
import { httpRequest } from './http';

/**
 * The service beside the program that measures system audio, reports system figures and can draw music
 * lighting itself. Where it doesn't run, every call fails within half a second.
 */
const ask = async (path: string, signal?: AbortSignal) =>
  (await httpRequest(build.companionUrl + path, { timeout: 500, signal })).data;

/** The key layout that the service draws on; it is sent as percent-encoded Base64 of its JSON text. */
export interface MusicServiceLayout {
  name: string;
  vendorId: number;
  productId: number;
  /** 0 over USB, else 1. */
  deviceMode: 0 | 1;
  layouts: { rows: number; cols: number; keys: MusicServiceKey[] };
}

interface MusicServiceKey {
  row: number;
  col: number;
  code: number;
  name: string;
  index?: number;
  disabledLight?: boolean;
}

const companionColor = v.object({
  keyIndex: v.fallback(v.number(), 0),
  keyCode: v.number(),
  row: v.number(),
  col: v.number(),
  color: v.fallback(v.pipe(v.string(), v.hexColor()), '#000000'),
});
/** What the service draws on a light; one with both `keyCode` and `keyIndex` 0 is a placeholder. */
export type CompanionColor = v.InferOutput<typeof companionColor>;

const orNothing = <T extends v.GenericSchema>(schema: T) => v.fallback(v.optional(schema), undefined);
const level = orNothing(v.number());

// The service may answer before it has anything to tell.
const musicEffect = v.fallback(v.object({ keys: orNothing(v.array(companionColor)) }), {});
const audioAmplitude = v.fallback(v.object({ amplitude: level, low: level, mid: level, high: level }), {});
/** Each from 0 to 1000. */
export type AudioAmplitude = v.InferOutput<typeof audioAmplitude>;

const figure = v.fallback(v.number(), 0);
const hardwareInfo = v.object({
  cpuTemp: figure,
  cpuUsage: figure,
  gpuTemp: figure,
  gpuUsage: figure,
  network_upload: figure,
  network_download: figure,
});
export type HardwareInfo = v.InferOutput<typeof hardwareInfo>;

/** Takes the encoded layout as it stands. */
export const uploadKeyboardLayout = (data: string, signal?: AbortSignal) =>
  ask(`/api/keyboard/layout/base64?data=${data}`, signal);
export const getMusicEffect = async (signal?: AbortSignal) =>
  v.parse(musicEffect, await ask('/api/keyboard/musiceffect/', signal));
/** Takes five numbers joined by "&", which the service reads from the raw query. */
export const setMusicEffect = (param: string, signal?: AbortSignal) =>
  ask(`/api/keyboard/musiceffect?param=${param}`, signal);
export const closeMusicEffect = () => ask('/api/keyboard/musiceffect/close/');
export const getAudioAmplitude = async (signal?: AbortSignal) =>
  v.parse(audioAmplitude, await ask('/api/audio/amplitude', signal));
export const getHardwareInfo = async () => v.parse(hardwareInfo, await ask('/api/hardware/info'));

/** Whether this edition knows where the service can be had. */
export const hasCompanionInstaller = () => build.installerUrl !== '';

/** Saves the service's installer for the user to run. */
export async function downloadCompanionInstaller() {
  try {
    if (!build.installerUrl) throw new Error('No installer address is configured');
    requireSecureAddress(build.installerUrl);
  } catch (error) {
    console.error("The companion's installer can't be downloaded", error);
    $message.error('download file failed');
    return;
  }
  await downloadFile(build.installerUrl, undefined, build.installerSha256);
}
