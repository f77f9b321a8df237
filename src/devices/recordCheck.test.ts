/*
 * Checks the record checker against a simulated magnetic keyboard and a mouse. Each test opens a
 * device, takes a copy of the record it filled, changes that copy and hands it to `checkRecord`
 * together with the device. The tables pair one damage with the one part that has to be reported,
 * so they also prove that a fault in one part doesn't spill over to its neighbours. The remaining
 * tests hold the accepted extremes: last places, keys without a record, endless names and the
 * wider limits for the program's own data.
 */
import { expect, it, vi } from 'vitest';
import { magnetic } from '~sim/index';
import type { KeyboardConfig } from '@/config/deviceConfig';
import type { DeviceStorage, DksRecord, MouseStorage } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { holdDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { openKeyboard } from '../../tests/openKeyboard';
import { openMouse } from '../../tests/openMouse';
import { checkRecord } from './recordCheck';

/**
 * The travel of 3.4 is the deepest this model goes, since it exceeds the fallback of 3.3 for the
 * other values. The case with 3.5 below relies on it.
 */
const config: Partial<KeyboardConfig> = {
  routesName: ['lighting', 'macro', 'performance', 'trigger', 'advancedKeys'],
  performanceConfig: { maxTriggerTrip: 3.4 },
  advancedKeysConfig: { advancedKeysList: ['DKS'] },
};

/**
 * The record is filled by `deviceInit` first, so the tests start from what the simulated keyboard
 * answers. The copy matters: the checker takes its limits from the device's own record, which the
 * damage must not reach.
 */
async function readKeyboard() {
  const { deviceId } = await openKeyboard(magnetic(), config);
  await sendReport('deviceInit', deviceId);
  const device = holdDevice(deviceId);
  return { device, record: plainCopy(device.record.value) };
}

async function readMouse() {
  await openMouse();
  const device = holdDevice('mouse');
  return { device, record: plainCopy(device.record.value) as unknown as MouseStorage };
}

const steps = (count: number) =>
  Array.from({ length: count }, () => ({ isPress: true, actionType: 3, keyCode: 4, delay: 10 }));
/**
 * All of these values fit a byte, so a keystroke built from them can only be refused for its
 * index.
 */
const points = { makeValue1: 16, makeValue2: 30, breakValue1: 30, breakValue2: 16 };
const actions = { action1: 4, action2: 0, action3: 0, action4: 0 };
const keystroke = (index: number): DksRecord => ({
  index,
  ...points,
  ...actions,
  action1States: [1, 0, 0, 0],
  action2States: [0, 0, 0, 0],
  action3States: [0, 0, 0, 0],
  action4States: [0, 0, 0, 0],
});

it('takes what a keyboard told, with keys that were never set', async () => {
  const { device, record } = await readKeyboard();
  // One slot is null and the list is far shorter than the key slots; both are allowed for
  // triggers, unlike for the travel table, which needs its full length.
  record.triggerData = [null as never, record.triggerData![1]!];
  // 99 is the last place for a keyboard's macro, as 63 is for a keystroke; the table below has 100
  // and 64 refused.
  record.macroDataList = [{ macroId: 99, actions: steps(127) }];
  record.magneticAxisDKS = [keystroke(63)];
  const { sound, faults } = checkRecord(record, device);
  expect(faults).toEqual([]);
  expect(sound).toMatchObject({ keyList: record.keyList, magneticAxisRT: record.magneticAxisRT });
});

it('cuts names without an end, which no store has room for', async () => {
  const { device, record } = await readKeyboard();
  // Both ways in for a name are tried, the macro's own and that of a key's action. The names have
  // to be shortened without a fault, so the result is measured by its length as JSON.
  const name = 'x'.repeat(6_000_000);
  record.macroDataList = [{ macroId: 0, name, actions: steps(1) }];
  record.keyList[1]![1]!.userKey = { name, page: 'MACRO', value: 0 };
  const { sound, faults } = checkRecord(record, device);
  expect(faults).toEqual([]);
  expect(JSON.stringify(sound).length).toBeLessThan(200_000);
});

// Slot 49 has to belong to a real key: 3.5 is within what any slot may hold, and only the
// comparison with the model's keys refuses it. The light cases sit just past their bounds, such as
// 6 where the model allows 5 and 256 where a byte ends at 255.
it.each<[string, keyof DeviceStorage, (record: DeviceStorage) => unknown]>([
  ['a short travel table', 'magneticAxisRT', (r) => r.magneticAxisRT!.splice(60)],
  ['a travel deeper than the keys', 'magneticAxisRT', (r) => (r.magneticAxisRT![49]!.triggerKeyStroke = 3.5)],
  ['a travel that is no number', 'magneticAxisRT', (r) => (r.magneticAxisRT![49]!.pressRT = null as never)],
  ['an empty own travel table', 'magneticAxisRTConfig', (r) => (r.magneticAxisRTConfig!.customModeRT = [])],
  ['an unknown light mode', 'ledEffect', (r) => (r.ledEffect!.mode = 257)],
  ['light brighter than the keyboard', 'ledEffect', (r) => (r.ledEffect!.brightness = 6)],
  ['a colour beyond its byte', 'ledEffect', (r) => (r.ledEffect!.secondaryRed = 256)],
  ['colours of a few keys', 'customLedData', (r) => r.customLedData!.splice(3)],
  [
    'more macro steps than fit',
    'macroDataList',
    (r) => (r.macroDataList = [{ macroId: 0, actions: steps(2000) }]),
  ],
  ['a macro without a place', 'macroDataList', (r) => (r.macroDataList = [{ macroId: 100, actions: [] }])],
  [
    'two macros in one place',
    'macroDataList',
    (r) => (r.macroDataList = [0, 0].map((macroId) => ({ macroId, actions: [] }))),
  ],
  ['a keystroke without a place', 'magneticAxisDKS', (r) => (r.magneticAxisDKS = [keystroke(64)])],
  ['a third trigger stage', 'triggerData', (r) => (r.triggerData![0]!.triggerPoint = 3)],
  ['keys in another order', 'keyList', (r) => r.keyList[0]!.push(r.keyList[0]!.shift()!)],
  [
    'an action beyond its bytes',
    'keyList',
    (r) => (r.keyList[1]![1]!.userKey = { name: 'x', page: 'KEYBOARD', value: 300 }),
  ],
])('finds %s, and leaves the other parts', async (_, part, damage) => {
  const { device, record } = await readKeyboard();
  damage(record);
  const { sound, faults } = checkRecord(record, device);
  expect(faults.map((fault) => fault.part)).toEqual([part]);
  // Some other part has to come through as sound; where `keyList` is the damaged one, `ledEffect`
  // stands in for it.
  expect(Object.keys(sound)).toContain(part === 'keyList' ? 'ledEffect' : 'keyList');
});

// Level 7 is a valid index by its range, so that case is found only by comparing the index with
// the levels in use.
it.each<[string, keyof MouseStorage, (record: MouseStorage) => unknown]>([
  ['buttons in another order', 'buttonList', (r) => r.buttonList!.push(r.buttonList!.shift()!)],
  ['more DPI than the sensor has', 'gameModeInfo', (r) => (r.gameModeInfo!.dpiGroups[0]!.x = 521)],
  ['no level in use', 'gameModeInfo', (r) => r.gameModeInfo!.dpiSupport.fill(0)],
  ['an active level that is not in use', 'gameModeInfo', (r) => (r.gameModeInfo!.currentDpiIndex = 7)],
  ['a macro of a keyboard', 'macroDataList', (r) => (r.macroDataList = [{ macroId: 32, actions: [] }])],
])('finds %s on a mouse', async (_, part, damage) => {
  // The untouched record has to pass first, otherwise a fault found after the damage would prove
  // nothing.
  const { device, record } = await readMouse();
  expect(checkRecord(record, device).faults).toEqual([]);
  damage(record);
  expect(checkRecord(record, device).faults.map((fault) => fault.part)).toEqual([part]);
});

it('lets the program keep what a device told beyond its controls, but not what no bytes can carry', async () => {
  const { device, record } = await readKeyboard();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  record.ledEffect!.brightness = 9;
  record.magneticAxisRT![49]!.triggerKeyStroke = 40;
  // With `isOwn` a brightness of 9 and a travel of 40 pass, as they stay below 255 and 65.535. The
  // 900 afterwards exceeds the byte, which no option lifts.
  expect(checkRecord(record, device, { isOwn: true }).faults).toEqual([]);
  record.ledEffect!.brightness = 900;
  expect(checkRecord(record, device, { isOwn: true }).faults).toHaveLength(1);
});
