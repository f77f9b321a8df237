import { recordOfDevice } from '@/store/protocolStore';
import { workerSetTimeout } from '@/utils/workerTimers';
import { REQUEST_MARK } from '../frames';
import { buildRequestPacket, reportSizeOf, sendOutputReport, transferPackets } from '../transport';
import { forgetReplacedMacros } from '../wholeMacros';
import { CMD, FACTORY_RESET_TYPE } from './commands';
import { answerTimeout } from './records';
import { succeeds } from './succeeds';

/** The device doesn't confirm a reset; it gets this long before the next request. */
const RESET_PAUSE = 100;

/** Sets one area of the device, or all of it, back to the factory's settings. */
export const factoryReset = (device: HIDDevice, _config?: unknown, type?: number) =>
  succeeds('Restoring the factory settings', async () => {
    const area = type || FACTORY_RESET_TYPE.RESET_ALL;
    const packet = buildRequestPacket(CMD.SET_FACTORY_RESET, area, 0, undefined, reportSizeOf(device));
    await sendOutputReport(device, packet);
    if (area === FACTORY_RESET_TYPE.RESET_ALL) forgetReplacedMacros(device);
    await new Promise<void>((resolve) => workerSetTimeout(resolve, RESET_PAUSE));
    return true;
  });

/** Forgets the calibration of all switches. */
export const clearCalibration = (device: HIDDevice, config?: unknown) =>
  factoryReset(device, config, FACTORY_RESET_TYPE.CLEAR_CALIBRATION);

/** Sets everything back to the factory's settings. */
export const resetAll = (device: HIDDevice, config?: unknown) =>
  factoryReset(device, config, FACTORY_RESET_TYPE.RESET_ALL);

/** Makes another hardware profile active; they are counted from 1. */
export const setProfile = (device: HIDDevice, _config: unknown, profile: number) =>
  succeeds('Switching the profile', async () => {
    const [answer] = await transferPackets(device, {
      cmd: CMD.SET_PROFILE,
      customHeader: [REQUEST_MARK, CMD.SET_PROFILE, profile],
      contentSize: 1,
      timeout: 2000,
    });
    return answer?.[2] === profile;
  });

/** Clears the dot-matrix screen. */
export const clearLedData = (device: HIDDevice, _config?: unknown) =>
  succeeds('Clearing the LED data', async () => {
    await transferPackets(device, {
      cmd: CMD.CLEAR_LED_DATA,
      timeout: answerTimeout(recordOfDevice(device).info),
    });
    return true;
  });
