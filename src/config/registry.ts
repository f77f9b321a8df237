import { build } from './build';
import type { KeyboardConfig, MouseConfig } from './deviceConfig';

/** The records of all models by their place; simulated models add their own. */
export const keyboardConfigModules = import.meta.glob<KeyboardConfig>('/src/config/keyboards/*/*.ts', {
  eager: true,
  import: 'keyboardConfig',
});
export const mouseConfigModules = import.meta.glob<MouseConfig>('/src/config/mouses/*/*.ts', {
  eager: true,
  import: 'mouseConfig',
});

interface DeviceConfigs {
  keyboardConfig: KeyboardConfig | null;
  mouseConfig: MouseConfig | null;
}

/** The record of a model, from the supplier's own folder; both slots are null for an unknown model. */
export function findDeviceConfig(
  deviceType: 'keyboard' | 'mouse',
  configFileName: string,
  supplier = build.supplier,
): DeviceConfigs {
  const path = `${supplier}/${configFileName}.ts`;
  const isMouse = deviceType === 'mouse';
  return {
    keyboardConfig: (!isMouse && keyboardConfigModules[`/src/config/keyboards/${path}`]) || null,
    mouseConfig: (isMouse && mouseConfigModules[`/src/config/mouses/${path}`]) || null,
  };
}
