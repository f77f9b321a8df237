/*
 * Checks what the shared protocol state shows for devices that are put into the device table by
 * hand. Each test connects a device and reads or edits the lists that come back, some after
 * filling the stored record. The shared state is built once and outlives a test, so the tests that
 * need certain keys set them themselves.
 */
import { expect, test } from 'vitest';
import { nextTick } from 'vue';
import type { KeyboardConfig, MouseConfig } from '@/config/deviceConfig';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { showCompleteRead } from '@/devices/completeRead';
import { useProtocolStore } from '@/store/protocolStore';
import { useProtocol } from './useProtocol';

function connect(deviceId: string, config: Partial<KeyboardConfig> = {}, isMouse = false) {
  devices.set(deviceId, {
    device: {} as HIDDevice,
    isConnected: true,
    deviceType: isMouse ? 'mouse' : 'keyboard',
    keyboardConfig: isMouse ? null : (config as KeyboardConfig),
    mouseConfig: isMouse ? ({} as MouseConfig) : null,
  });
  // Set after the table entry exists, so that whatever follows the current id finds the device.
  currentDeviceId.value = deviceId;
  return useProtocol();
}

const press = (actionType: number, keyCode: number) => ({ isPress: true, actionType, keyCode, delay: 5 });

test('a keyboard brings its rows, its characters and the lighting modes that its model allows', async () => {
  useProtocolStore().recordOf('a').value.keyList = [
    [{ className: '', value: 49, name: 'A', keyCode: 4, key: 'KeyA' }],
  ];
  const protocol = connect('a', {
    keyboardLang: 'jaText',
    lightingConfig: { hiddenDefaultEffect: [1], customEffect: [23], isSingleColor: true },
  });

  // These five characters must end the list for this language, in exactly this order.
  expect(protocol.basicList.value.slice(-5).map(({ value }) => value)).toEqual([137, 135, 139, 138, 136]);
  const modes = protocol.lightingList.value;
  expect(modes.map(({ value }) => value)).not.toContain(1);
  expect(modes.map(({ value }) => value)).toContain(23);
  // A mode without `sort` counts as 0. `toSorted` returns a copy, so the received order is
  // compared with a sorted one and not with itself.
  expect(modes.map(({ sort = 0 }) => sort)).toEqual(
    modes.map(({ sort = 0 }) => sort).toSorted((a, b) => a - b),
  );
  expect(modes.some(({ isShowColor }) => isShowColor)).toBe(false);

  // An edit of the shared rows is an edit of the stored record.
  protocol.keyList.value[0]![0]!.userKey = { name: 'B', page: 'KEYBOARD', value: 5 };
  // Gives watchers of the edited record their turn before the storage is read.
  await nextTick();
  expect(localStorage.getItem('a')).toContain('"value":5');
});

test('macros are named, described step by step, and name the keys that play them', () => {
  useProtocolStore().recordOf('a').value.keyList = [
    [
      {
        className: '',
        value: 49,
        name: 'A',
        keyCode: 4,
        key: 'KeyA',
        userKey: { name: 'M3', page: 'MACRO', value: 2 },
      },
    ],
  ];
  const protocol = connect('a');
  useProtocolStore().recordOf('a').value.macroDataList = [
    { macroId: 2, name: 'Combo', actions: [press(3, 231), press(1, 1)] },
    { macroId: 4, actions: [] },
  ];
  // The macros are in the record already but stay hidden until the device counts as completely
  // read.
  expect(protocol.macroList.value).toEqual([]);
  showCompleteRead('a');

  // Type 3 with 231 gets a name, type 1 with 1 a text key. The macro without a name is called
  // after its id plus one: 4 gives M5.
  expect(protocol.macroList.value).toEqual([
    {
      id: 2,
      name: 'Combo',
      actions: [
        { name: 'WIN_R', text: '', actionType: 3, value: 231, isPress: true, delay: 5 },
        { name: '', text: 'mouse_text1', actionType: 1, value: 1, isPress: true, delay: 5 },
      ],
    },
    { id: 4, name: 'M5', actions: [] },
  ]);
  // The key plays macro 2, so its old name M3 gives way to the macro's own.
  expect(protocol.keyList.value[0]![0]!.userKey!.name).toBe('Combo');
});

test('a mouse brings its own characters and no functions', () => {
  const { basicList, funcList, isShowChars } = connect('m', {}, true);
  expect(basicList.value).toHaveLength(49);
  expect(funcList.value).toEqual([]);
  expect(isShowChars.value).toBe(true);
});

test('macros that are being changed outlive the moment in which their device is away', () => {
  const { macroList } = connect('a');
  macroList.value = [{ id: 7, name: 'Unsaved', actions: [] }];
  // The device goes away and the same one returns, so its unsaved list stays; connecting b, a
  // different device, replaces it.
  currentDeviceId.value = '';
  connect('a');
  expect(macroList.value.map(({ name }) => name)).toEqual(['Unsaved']);
  connect('b');
  expect(macroList.value).toEqual([]);
});
