import { writeOnce } from '@/store/persisted';
import { recordOfDevice, type DeviceRecord } from '@/store/protocolStore';
import type { KeyboardConfig } from '@/config/deviceConfig';
import type { DeviceInitData } from '@/records/deviceRecord';
import { getDeviceInfo, getGameMode } from './deviceInfo';
import { getDeviceSn } from './firmware';
import { getDefaultFnKeyMatrix, getFnKeyData, getKeyData } from './keyLayers';
import { getCustomLEDData, getDotMatrixMode, getLEDEffect, getLightBox, getSideLight } from './lighting';
import { getMacroData } from './macros';
import { getMagneticAxisDKSData, getMagneticAxisRT, getTriggerConfig } from './travel';

const NO_SCREEN = 255;
const CORRUPTED = 1;

/** Reads, in one fixed order, all that the model's views need; each read stores its own part. */
export async function deviceInit(device: HIDDevice, config: KeyboardConfig): Promise<DeviceInitData> {
  const record = recordOfDevice(device);
  return writeOnce(record.deviceId, () => readAll(device, config, record));
}

async function readAll(
  device: HIDDevice,
  config: KeyboardConfig,
  record: DeviceRecord,
): Promise<DeviceInitData> {
  const deviceInfo = await getDeviceInfo(device, true, config);
  if (deviceInfo.tftDirection === NO_SCREEN && config.routesName.includes('tft')) {
    config.routesName = config.routesName.filter((name) => name !== 'tft');
  }
  if (deviceInfo.firmwareStatus === CORRUPTED) return { deviceInfo };

  const shows = (route: string) => config.routesName.includes(route);
  const { lightingConfig, advancedKeysConfig } = config;
  const data: DeviceInitData = { deviceInfo, sn: '' };

  data.gameModeInfo = await getGameMode(device);
  data.keyData = await getKeyData(device, config);
  if (config.customKeysConfig?.isShowFn) {
    data.fnKeyData = await getFnKeyData(device, config);
    data.defaultFnKeyMatrix = await getDefaultFnKeyMatrix(device);
  }
  if (shows('lighting')) {
    data.ledEffect = await getLEDEffect(device);
    data.customLedData = await getCustomLEDData(device);
    if (lightingConfig?.isShowLightBox) data.lightBoxData = await getLightBox(device);
    if (lightingConfig?.isShowSideLight) data.sideLightData = await getSideLight(device);
  }
  if (shows('led')) data.ledData = await getDotMatrixMode(device);
  if (shows('macro')) data.macroDataList = await getMacroData(device);
  if (shows('performance')) data.magneticAxisRT = await getMagneticAxisRT(device);
  if (shows('trigger')) data.triggerData = await getTriggerConfig(device);
  if (shows('advancedKeys') && advancedKeysConfig?.advancedKeysList.includes('DKS')) {
    data.magneticAxisDKS = await getMagneticAxisDKSData(device);
  }
  if (deviceInfo.frameVersion === 1) {
    data.sn = await getDeviceSn(device);
    record.storage.sn = data.sn;
  }
  return data;
}
