/*
 * Drives the whole mouse protocol against a simulated mouse and compares three things: what the
 * calls return, what the store keeps and what the simulated firmware holds or has received. Before
 * each test a new mouse is plugged in, opened and entered in the device table under the id
 * "mouse". The tests then cover complete reads, writing and reading back, resets, answers that
 * don't fit and notices.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { mouse as simulatedMouse, plugIn, type SimulatedMouse } from '~sim/index';
import { mouseConfig } from '@/config/mouses/kavri/0-0-dev';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';
import type { MouseStorage } from '@/records/deviceRecord';
import { buildComboChar } from './characters';
import * as protocol from './index';
import type { DeviceNotify } from './notices';

let mouse: SimulatedMouse;
let device: HIDDevice;
const config = plainCopy(mouseConfig);
/**
 * Looks the record up anew at each call, so a test sees its state after the latest read or write.
 */
const stored = () => useProtocolStore().recordOf('mouse').value as MouseStorage;

beforeEach(async () => {
  mouse = simulatedMouse();
  plugIn(mouse);
  device = mouse.vendor;
  await device.open();
  devices.set('mouse', {
    device,
    isConnected: true,
    deviceType: 'mouse',
    keyboardConfig: null,
    mouseConfig: config,
  });
  // Another device is the current one, so results reach the record below only if they are filed by
  // the device they came from.
  currentDeviceId.value = 'another device';
});

test('a complete read fills the record of the mouse that it came from', async () => {
  mouse.firmware.currentProfile = 2;
  // Byte 75 holds hundredths, so 200 is read as a `lod` of 2. It is set in profile 2 only, which
  // shows that the profile in use is read.
  mouse.firmware.profile(2).parameters[75] = 200;
  const data = await protocol.deviceInit(device, config);
  expect(data.deviceInfo).toMatchObject({
    version: '1.02',
    currentProfile: 2,
    macroSpaceSize: 512,
    maxProfile: 4,
  });
  expect(data.gameModeInfo).toMatchObject({
    lod: 2,
    currentDpiIndex: 1,
    dpiSupport: [1, 1, 1, 1, 1, 0, 0, 0],
  });
  expect(data.gameModeInfo.dpiGroups[7]).toEqual({ x: 520, y: 520, r: 255, g: 255, b: 255 });
  expect(data.mouseLedEffect).toMatchObject({ dpiMode: 1, dpiBlinkCount: 3, red: 255 });
  expect(stored()).toMatchObject({
    deviceInfo: data.deviceInfo,
    gameModeInfo: data.gameModeInfo,
    mouseLedEffect: data.mouseLedEffect,
    macroDataList: [],
  });
  // On a fresh mouse each button carries the action that bears its own text.
  expect(stored().buttonList?.map(({ userKey }) => userKey?.text)).toEqual(
    config.buttonList.map(({ text }) => text),
  );
});

test('only what the model shows is read', async () => {
  const data = await protocol.deviceInit(device, { ...config, routesName: ['mouseKeys'] });
  // Neither the light, whose command is 0xa3, nor the macros are asked for.
  expect(mouse.log.map(({ command }) => command)).toEqual([0xa0, 0xa1, 0xa1, 0xa1, 0xa2]);
  expect(data).not.toHaveProperty('macroDataList');
});

test('what is written can be read back, in the profile in use', async () => {
  await protocol.deviceInit(device, config);
  // Leaves profile 0 behind, so that the check of its bytes further down can tell whether a write
  // went to the wrong profile.
  expect(await protocol.setProfile(device, config, 1)).toBe(true);

  const parameters = {
    ...plainCopy(stored().gameModeInfo!),
    lod: 2,
    isRippleCorrection: true,
    sleepTime: 30,
  };
  // One group and three support entries stand for eight levels; the others are expected back as
  // zeros.
  parameters.dpiGroups = [{ x: 300, y: 301, r: 1, g: 2, b: 3 }];
  parameters.dpiSupport = [1, 0, 1];
  const light = { ...stored().mouseLedEffect!, dpiMode: 2, green: 7 };
  const buttons = plainCopy(stored().buttonList!);
  buttons[4]!.userKey = buildComboChar(1, 6);
  // A button without an action has to come back without one, not with the model's default.
  delete buttons[3]!.userKey;
  // Id 31 is the last of a mouse's 32 slots, and a delay of 300 needs both of its bytes.
  const macros = [
    { macroId: 31, name: 'Jump', actions: [{ isPress: true, actionType: 3, keyCode: 44, delay: 300 }] },
  ];
  await protocol.setGameMode(device, config, parameters);
  expect(await protocol.setLEDEffect(device, config, light)).toBe(true);
  expect(await protocol.setKeyData(device, config, buttons)).toBe(true);
  await protocol.setMacroData(device, config, macros);

  // Profile 0 still has its 100, while the `lod` of 2 went to profile 1 as 200.
  expect(mouse.firmware.profile(0).parameters[75]).toBe(100);
  const read = await protocol.deviceInit(device, config);
  expect(read.gameModeInfo).toMatchObject({ lod: 2, isRippleCorrection: true, sleepTime: 30 });
  expect(read.gameModeInfo.dpiSupport).toEqual([1, 0, 1, 0, 0, 0, 0, 0]);
  expect(read.gameModeInfo.dpiGroups.slice(0, 2)).toEqual([
    { x: 300, y: 301, r: 1, g: 2, b: 3 },
    { x: 0, y: 0, r: 0, g: 0, b: 0 },
  ]);
  expect(read.mouseLedEffect).toEqual(light);
  // The mouse stores no names, so "Jump" comes back only because the macros known before are used
  // for it.
  expect(read.macroDataList).toEqual(macros);
  expect(stored().buttonList).toEqual(buttons);
});

test('a reset names its area and the profile in use', async () => {
  await protocol.getDeviceInfo(device);
  await protocol.setProfile(device, config, 3);
  await protocol.factoryReset(device, config, protocol.FACTORY_RESET_TYPE.KEY_RESET);
  await protocol.resetAll(device, config);
  // The third byte tells the areas apart, 1 for the keys and 255 for everything, and the sixth is
  // profile 3.
  expect(mouse.received(0x0f).map((report) => [...report.subarray(0, 8)])).toEqual([
    [0xaa, 0x0f, 1, 0, 0, 3, 1, 0],
    [0xaa, 0x0f, 255, 0, 0, 3, 1, 0],
  ]);
});

test('a profile that the mouse does not take over stays off the record', async () => {
  await protocol.getDeviceInfo(device);
  // The call answers false instead of throwing, and the record goes on showing profile 0.
  expect(await protocol.setProfile(device, config, 9)).toBe(false);
  expect(stored().deviceInfo.currentProfile).toBe(0);
});

test('an answer about another profile is not taken', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await protocol.getDeviceInfo(device);
  // The real answer is lost, so the only one at hand at first is the one pushed below.
  mouse.loseAnswers({ command: 0xa3 });
  const effect = protocol.getLEDEffect(device);
  // The sixth byte names profile 1 while 0 is in use. Had this answer been taken, `dpiMode` would
  // be 99, the first byte of its content.
  mouse.push(0x55, 0xa3, 56, 0, 0, 1, 1, 0, 99);
  expect((await effect).dpiMode).toBe(1);
  // The second request shows that the command was sent again after the answer that didn't fit.
  expect(mouse.received(0xa3)).toHaveLength(2);
});

test('notices tell what changed on the mouse, all of them or one type', () => {
  const all = vi.fn<(notice: DeviceNotify) => void>();
  const profiles = vi.fn<(notice: DeviceNotify) => void>();
  const { removeListener } = protocol.startDeviceStateListener(device, config, all);
  protocol.startDeviceStateListener(device, config, protocol.DEVICE_NOTIFY_TYPE.PROFILE, profiles);
  mouse.notice('battery', 1, 80);
  mouse.notice('profile', 2);
  // Neither this report nor the next may reach a listener: the list below has just the battery and
  // the profile notice.
  mouse.push(0x55, 0xfb, 6, 1);
  mouse.push(0x55, 0xfa, 2, 1);
  expect(all.mock.calls.map(([notice]) => notice)).toMatchObject([
    { type: 2, chargeStatus: 1, batteryLevel: 80 },
    { type: 4, currentProfile: 2 },
  ]);
  // This listener asked for one type, so the battery notice passed it by.
  expect(profiles).toHaveBeenCalledOnce();

  removeListener?.();
  mouse.notice('battery', 1, 79);
  // Still the two calls from before, so the notice after the removal was not delivered.
  expect(all).toHaveBeenCalledTimes(2);

  vi.spyOn(console, 'error').mockImplementation(() => {});
  // An unknown type is refused with a result, not an exception, and there is no `removeListener`
  // in it.
  expect(protocol.startDeviceStateListener(device, config, -1, all)).toEqual({ success: false });
});
