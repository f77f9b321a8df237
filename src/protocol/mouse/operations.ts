import { deviceIdOf } from '@/store/deviceTable';
import { recordOfDevice, type DeviceRecord } from '@/store/protocolStore';
import type { MouseConfig } from '@/config/deviceConfig';
import type {
  DeviceInfo,
  MacroData,
  MouseButton,
  MouseGameModeInfo,
  MouseInitData,
  MouseLedEffect,
  MouseStorage,
  RawKeyAction,
} from '@/records/deviceRecord';
import { SLOT_SIZE, slotsOf } from '../default/keyActions';
import { succeeds } from '../default/succeeds';
import { REQUEST_MARK } from '../frames';
import { macroSlots } from '../macroMemory';
import { contentOf } from '../transport';
import { forgetReplacedMacros, readWholeMacros, replaceMacros } from '../wholeMacros';
import { decodeButtonList, encodeMouseAction } from './buttonActions';
import { CMD, FACTORY_RESET_TYPE } from './commands';
import { decodeMouseInfo, gameMode, INFO_SIZE, ledEffect, type MouseFormat } from './formats';
import { transferMousePackets, type MouseTransferOptions } from './transport';

/** Switching a profile and resetting take the mouse longer than other commands. */
const SLOW_TIMEOUT = 2000;

const recordOf = (device: HIDDevice) =>
  recordOfDevice(device) as Omit<DeviceRecord, 'storage'> & { storage: MouseStorage };

/** The hardware profile that requests are about; a device that is only probed has no record yet. */
const currentProfileOf = (device: HIDDevice) =>
  (deviceIdOf(device) !== undefined && recordOf(device).info.currentProfile) || 0;

const send = (device: HIDDevice, options: MouseTransferOptions) =>
  transferMousePackets(device, { profileIndex: currentProfileOf(device), ...options });

const read = async (device: HIDDevice, options: MouseTransferOptions & { contentSize: number }) =>
  contentOf(await send(device, options), options.contentSize);

async function readFormat<F extends keyof MouseStorage>(device: HIDDevice, format: MouseFormat<F>) {
  const record = recordOf(device);
  const value = format.decode(await read(device, { cmd: format.read, contentSize: format.size }));
  record.storage[format.field] = value;
  return value;
}

async function writeFormat<F extends keyof MouseStorage>(
  device: HIDDevice,
  format: MouseFormat<F>,
  value: NonNullable<MouseStorage[F]>,
) {
  const record = recordOf(device);
  await send(device, { cmd: format.write, contentSize: format.size, data: format.encode(value) });
  record.storage[format.field] = value;
  return true;
}

/** Reads what the mouse is; a probe leaves its record alone by turning `isStored` off. */
export async function getDeviceInfo(
  device: HIDDevice,
  isStored: unknown = true,
): Promise<Partial<DeviceInfo>> {
  const record = isStored ? recordOf(device) : undefined;
  const bytes = await read(device, {
    cmd: CMD.GET_DEVICE_INFO,
    contentSize: INFO_SIZE,
    // The mouse may have switched its profile since the record was written.
    checkProfileIndex: false,
  });
  const info = decodeMouseInfo(bytes);
  if (record) record.storage.deviceInfo = info;
  return info;
}

/** Reads the parameters with the DPI levels. */
export const getGameMode = (device: HIDDevice) => readFormat(device, gameMode);

/** Writes the parameters with the DPI levels. */
export const setGameMode = (device: HIDDevice, _config: unknown, info: MouseGameModeInfo) =>
  writeFormat(device, gameMode, info);

/** Reads the lights. */
export const getLEDEffect = (device: HIDDevice) => readFormat(device, ledEffect);

/** Writes the lights. */
export const setLEDEffect = (device: HIDDevice, _config: unknown, effect: MouseLedEffect) =>
  succeeds('Writing the lights', () => writeFormat(device, ledEffect, effect));

/** Reads what the buttons do and returns it undecoded. */
export async function getKeyData(device: HIDDevice, config: MouseConfig): Promise<RawKeyAction[]> {
  const record = recordOf(device);
  const buttons = config.buttonList ?? [];
  const slots = slotsOf(
    await read(device, {
      cmd: CMD.GET_KEY,
      contentSize: SLOT_SIZE * buttons.length,
      data: buttons.flatMap(({ value }) => [value, 0, 0, 0]),
    }),
  );
  record.storage.buttonList = decodeButtonList(slots, config);
  return slots;
}

/** Writes what the buttons do; without a list, what the record holds. */
export const setKeyData = (device: HIDDevice, config: MouseConfig, buttonList?: MouseButton[]) =>
  succeeds('Writing the buttons', async () => {
    const record = recordOf(device);
    const buttons = buttonList ?? record.storage.buttonList ?? config.buttonList;
    const table = new Uint8Array(SLOT_SIZE * buttons.length);
    buttons.forEach(({ userKey }, index) => {
      if (userKey) encodeMouseAction(table, SLOT_SIZE * index, userKey, 'Mouse buttons');
    });
    await send(device, { cmd: CMD.SET_KEY, contentSize: table.length, data: table });
    record.storage.buttonList = buttons;
    return true;
  });

const macroMemoryOf = (device: HIDDevice) => ({
  slots: macroSlots.mouse,
  read: (addrStart: number, contentSize: number, maxRetries?: number) =>
    read(device, { cmd: CMD.GET_MACRO, addrStart, contentSize, maxRetries }),
  write: (addrStart: number, data: Uint8Array, isNeedLastPacketFlag: boolean) =>
    send(device, { cmd: CMD.SET_MACRO, addrStart, data, contentSize: data.length, isNeedLastPacketFlag }),
});

/** Reads all macros. */
export const getMacroData = (device: HIDDevice) => readWholeMacros(device, macroMemoryOf(device));

/** Writes all macros anew. */
export const setMacroData = (device: HIDDevice, _config: unknown, macros: MacroData[]) =>
  replaceMacros(device, macroMemoryOf(device), macros);

/** Makes another hardware profile active; they are counted from 0. */
export const setProfile = (device: HIDDevice, _config: unknown, profile: number) =>
  succeeds('Switching the profile', async () => {
    const record = recordOf(device);
    const [answer] = await send(device, {
      cmd: CMD.SET_PROFILE,
      customHeader: [REQUEST_MARK, CMD.SET_PROFILE, profile],
      contentSize: 1,
      timeout: SLOW_TIMEOUT,
    });
    if (answer?.[2] !== profile) return false;
    record.storage.deviceInfo.currentProfile = profile;
    return true;
  });

/** Sets one area of the mouse, or all of it, back to the factory's settings. */
export const factoryReset = (device: HIDDevice, _config?: unknown, type?: number) =>
  succeeds('Restoring the factory settings', async () => {
    const area = type || FACTORY_RESET_TYPE.RESET_ALL;
    const profile = currentProfileOf(device);
    await send(device, {
      cmd: CMD.SET_FACTORY_RESET,
      customHeader: [REQUEST_MARK, CMD.SET_FACTORY_RESET, area, 0, 0, profile, 1],
      contentSize: 1,
      timeout: SLOW_TIMEOUT,
    });
    if (area === FACTORY_RESET_TYPE.RESET_ALL) forgetReplacedMacros(device);
    return true;
  });

/** Sets everything back to the factory's settings. */
export const resetAll = (device: HIDDevice, config?: unknown) =>
  factoryReset(device, config, FACTORY_RESET_TYPE.RESET_ALL);

/** Reads everything that the mouse stores and its model shows. */
export async function deviceInit(device: HIDDevice, config: MouseConfig): Promise<MouseInitData> {
  const data: MouseInitData = {
    deviceInfo: await getDeviceInfo(device),
    gameModeInfo: await getGameMode(device),
    keyData: await getKeyData(device, config),
  };
  if (config.routesName.includes('mouseLighting')) data.mouseLedEffect = await getLEDEffect(device);
  if (config.routesName.includes('mouseMacro')) data.macroDataList = await getMacroData(device);
  return data;
}
