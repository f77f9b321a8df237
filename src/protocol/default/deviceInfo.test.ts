import { describe, expect, it } from 'vitest';
import { kavri8k } from '~sim/index';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import type { GameModeInfo } from '@/records/deviceRecord';
import { CMD } from './commands';
import { decodeDeviceInfo, getDeviceInfo, getGameMode, setGameMode } from './deviceInfo';

describe('the device information', () => {
  it('is read from its bytes', () => {
    const bytes = Uint8Array.from({ length: 48 }, (_, i) => i);
    bytes.set([0x23, 2, 0xfe, 0xff], 8);
    const info = decodeDeviceInfo(bytes);
    expect(info).toMatchObject({
      macroSpaceSize: 512,
      vid: 0x0504,
      version: '2.23',
      sensor: 0xfffe,
      product: 0x0f0e,
      currentProfile: 19,
      axisInfo: 0x1514,
      ledMaxFrames: 0x1b1a,
      frameVersion: 30,
      tftColorByteOrder: 35,
    });
    expect(decodeDeviceInfo(bytes, { macroConfig: { isGetMaxMacroSpaceSize: true } }).macroSpaceSize).toBe(
      0x0302,
    );
  });

  it('is stored, except by a probe', async () => {
    const { device, record } = await openKeyboard(kavri8k({ version: '1.05' }));
    expect(await getDeviceInfo(device, false)).toMatchObject({ version: '1.05' });
    expect(record.value.deviceInfo).toEqual({});
    await getDeviceInfo(device);
    expect(record.value.deviceInfo).toMatchObject({ version: '1.05', vid: 14502 });
  });
});

describe('the game mode', () => {
  it('goes out in its bytes and reads back the same', async () => {
    const { keyboard, device, config, record } = await openKeyboard();
    const info: GameModeInfo = {
      ...(await getGameMode(device)),
      isDisableWinKey: false,
      isDisableAltTab: true,
      isDisableAltF4: true,
      officeMode: 3,
      topDeadZone: 0.29,
      bottomDeadZone: 0.5,
      wirelessReportRate: 1000,
    };
    expect(await setGameMode(device, config, info)).toBe(true);
    const sent = keyboard.memory.gameMode;
    expect([1, 8, 9, 18, 19, 23].map((place) => sent[place])).toEqual([6, 29, 50, 0xe8, 3, 3]);
    expect(record.value.gameModeInfo).toEqual(info);
    expect(await getGameMode(device)).toEqual(info);
  });

  it('stays as stored when the device refuses it', async () => {
    quietConsole();
    const { keyboard, device, config, record } = await openKeyboard();
    const info = await getGameMode(device);
    keyboard.failSends({ command: CMD.SET_GAME_MODE, count: 4 });
    await expect(setGameMode(device, config, { ...info, sleepTime: 99 })).rejects.toEqual([]);
    expect(record.value.gameModeInfo).toEqual(info);
  });
});
