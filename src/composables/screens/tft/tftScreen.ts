import type { KeyboardConfig } from '@/config/deviceConfig';
import type { DeviceInfo } from '@/records/deviceRecord';

export type TftScreen = NonNullable<KeyboardConfig['tftConfig']>;

/** The screen as it is mounted: turned, it has a library and default animations of its own. */
export function tftScreenOf(config: TftScreen, { tftDirection }: Partial<DeviceInfo>): TftScreen {
  if (tftDirection !== 1) return config;
  const { width, height, name } = config;
  return { ...config, width: height, height: width, name: `${name}_h`, screenKey: `w${height}h${width}` };
}
