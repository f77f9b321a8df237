import { describe, expect, it } from 'vitest';
import { kavri1k, kavri8k } from '~sim/index';
import { plainCopy } from '@/utils/plainCopy';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { CMD } from './commands';
import { deviceInit } from './deviceInit';
import { getMacroData } from './macros';

const commandsIn = (reports: { command: number }[]) => [...new Set(reports.map(({ command }) => command))];

describe('a complete read', () => {
  it('asks for each part once, in order, and stores all of it', async () => {
    const { keyboard, device, config, record } = await openKeyboard();
    const data = await deviceInit(device, config);
    expect(commandsIn(keyboard.log)).toEqual([0x10, 0x11, 0x12, 0x16, 0x1c, 0x13, 0x14, 0x15]);
    expect(keyboard.log).toHaveLength(111);
    expect(data.sn).toBe('');
    expect(record.value).toMatchObject({
      deviceInfo: data.deviceInfo,
      gameModeInfo: data.gameModeInfo,
      ledEffect: data.ledEffect,
      customLedData: data.customLedData,
      macroDataList: [],
    });
    expect(record.value.fnKeyList).toHaveLength(config.keyList.length);
  });

  it('that loses its device keeps what was read and leaves the rest as it was', async () => {
    quietConsole();
    const { keyboard, device, config, record } = await openKeyboard();
    await deviceInit(device, config);
    record.value.macroDataList = [{ macroId: 1, name: 'Mine', actions: [] }];
    const before = plainCopy(record.value);

    keyboard.memory.gameMode[3] = 77;
    keyboard.memory.colours.fill(9);
    keyboard.log = [];
    keyboard.onReceived = () => {
      if (keyboard.received(CMD.GET_CUSTOM_LED_DATA).length === 5) keyboard.unplug();
    };
    await expect(deviceInit(device, config)).rejects.toEqual([]);
    expect(record.value).toEqual({ ...before, gameModeInfo: { ...before.gameModeInfo, sleepTime: 77 } });
    await expect(getMacroData(device)).rejects.toEqual([]);
    expect(record.value.macroDataList).toEqual(before.macroDataList);
  });

  it('of corrupted firmware ends after the device information', async () => {
    const { keyboard, device, config } = await openKeyboard(kavri8k({ corrupted: true }), {
      routesName: ['customKeys', 'tft'],
    });
    expect(Object.keys(await deviceInit(device, config))).toEqual(['deviceInfo']);
    expect(commandsIn(keyboard.log)).toEqual([CMD.GET_DEVICE_INFO]);
    expect(config.routesName).toEqual(['customKeys']);
  });

  it('follows the pages of the model', async () => {
    const { keyboard, device, config, record } = await openKeyboard(kavri1k({ serialNumber: 'AB12' }), {
      routesName: ['lighting', 'led', 'performance', 'trigger', 'advancedKeys'],
      customKeysConfig: {},
      lightingConfig: { isShowLightBox: true, isShowSideLight: true },
      advancedKeysConfig: { advancedKeysList: ['DKS'] },
    });
    const data = await deviceInit(device, config);
    expect(commandsIn(keyboard.log)).toEqual([
      0x10, 0x11, 0x12, 0x13, 0x14, 0x1b, 0x1d, 0x3d, 0x17, 0x1e, 0x18, 0x84,
    ]);
    expect(data).not.toHaveProperty('fnKeyData');
    expect(record.value.sn).toBe('AB12');
  });
});
