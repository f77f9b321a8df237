import { build } from '@/config/build';
import { downloadFile } from '@/utils/files';
import { requireSecureAddress } from '@/utils/trustedDownload';
import { httpRequest } from './http';

/**
 * The service beside the program that measures system audio, reports system figures and can draw music
 * lighting itself. Where it doesn't run, every call fails within half a second.
 */
const ask = async <T>(path: string) =>
  (await httpRequest<T>(build.companionUrl + path, { timeout: 500 })).data;

/** The key layout that the service draws on; it is sent as percent-encoded Base64 of its JSON text. */
export interface MusicServiceLayout {
  name: string;
  vendorId: number;
  productId: number;
  /** 0 over USB, else 1. */
  deviceMode: 0 | 1;
  layouts: { rows: number; cols: number; keys: MusicServiceKey[] };
}

export interface MusicServiceKey {
  row: number;
  col: number;
  code: number;
  name: string;
  index?: number;
  disabledLight?: boolean;
}

export interface MusicEffect {
  /** An entry with both `keyCode` and `keyIndex` 0 is a placeholder. */
  keys: { keyIndex: number; keyCode: number; row: number; col: number; color: string }[];
}

/** Each from 0 to 1000. */
export interface AudioAmplitude {
  amplitude: number;
  low: number;
  mid: number;
  high: number;
}

export interface HardwareInfo {
  cpuTemp: number;
  cpuUsage: number;
  gpuTemp: number;
  gpuUsage: number;
  network_upload: number;
  network_download: number;
}

/** Takes the encoded layout as it stands. */
export const uploadKeyboardLayout = (data: string) => ask(`/api/keyboard/layout/base64?data=${data}`);
export const getMusicEffect = () => ask<MusicEffect>('/api/keyboard/musiceffect/');
/** Takes five numbers joined by "&", which the service reads from the raw query. */
export const setMusicEffect = (param: string) => ask(`/api/keyboard/musiceffect?param=${param}`);
export const closeMusicEffect = () => ask('/api/keyboard/musiceffect/close/');
export const getAudioAmplitude = () => ask<AudioAmplitude>('/api/audio/amplitude');
export const getHardwareInfo = () => ask<HardwareInfo>('/api/hardware/info');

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
