/*
 * Breaks a macro write off at several of its reports and checks that the macros from before it
 * come back whole. A round writes one set, disturbs the write of a second and starts page and
 * device anew; then memory and record must both equal the first set. Memory is read past the
 * program's record, so a wrong record can't hide half-written macros. The last test adds a change
 * of profile on a mouse.
 */
import { beforeEach, expect, test } from 'vitest';
import { openKeyboard, quietConsole } from '../../tests/openKeyboard';
import { openMouse } from '../../tests/openMouse';
import { devices } from '@/store/deviceTable';
import { forgetPersistedRefs } from '@/store/persisted';
import { recordOf } from '@/store/protocolStore';
import type { MacroData } from '@/records/deviceRecord';
import { macroSlots, readMacros } from './macroMemory';
import { sendStep } from './sendReport';

/**
 * The key code tells whose step it is: macro 0 gets 4 and macro 1 gets 14, so a macro that plays
 * the other one's steps doesn't compare equal.
 */
const macro = (macroId: number, name: string, length: number): MacroData => ({
  macroId,
  name,
  actions: Array.from({ length }, (_, at) => ({
    isPress: at % 2 === 0,
    actionType: 3,
    keyCode: 10 * macroId + 4,
    delay: 300,
  })),
});
const before = [macro(0, 'Jump', 2), macro(1, 'Dash', 6)];
const after = [macro(0, 'Jump', 9), macro(1, 'Dash', 6)];

const openers = {
  keyboard: async () => {
    const { keyboard } = await openKeyboard();
    return keyboard;
  },
  mouse: async () => (await openMouse()).mouse,
};
const writes = { keyboard: 0x25, mouse: 0xb5 };

type Device = Awaited<ReturnType<(typeof openers)['keyboard' | 'mouse']>>;
const faults: Record<string, (device: Device, command: number, skip: number) => void> = {
  'the cable comes loose at': (device, command, skip) =>
    (device.onReceived = () => device.received(command).length > skip && device.unplug()),
  'the device refuses': (device, command, skip) => device.failSends({ command, skip, count: 4 }),
  'the device refuses all from': (device, command, skip) => device.failSends({ command, skip, count: 999 }),
};

/** What the memory holds, whatever the program thinks of it. */
const held = ({ memory }: Device, slots: number, names: MacroData[]) =>
  readMacros(slots, async (address, size) => memory.macros.slice(address, address + size), names);

/** The page starts anew, and the device with it. */
async function startAgain(device: Device, deviceId: string) {
  await Promise.resolve();
  forgetPersistedRefs();
  // The fault has to end before the read below, since bringing macros back sends the same command
  // and would be hit again.
  device.heal();
  delete device.onReceived;
  device.replug();
  await device.vendor.open();
  devices.get(deviceId)!.device = device.vendor;
  expect(await sendStep('getMacroData', deviceId)).not.toBeNull();
}

beforeEach(() => void quietConsole());

test.each(
  (['keyboard', 'mouse'] as const).flatMap((kind) => Object.keys(faults).map((fault) => ({ kind, fault }))),
)('a $kind keeps whole macros when $fault a report', async ({ kind, fault }) => {
  const device = await openers[kind]();
  const [command, slots] = [writes[kind], macroSlots[kind]];
  // A whole write comes first, so that replaceMacros knows what the device holds and has something
  // to bring back.
  await sendStep('setMacroData', kind, before);
  const first = device.received(command).length;
  await sendStep('setMacroData', kind, after);
  const reports = device.received(command).length - first;
  expect(reports).toBeGreaterThan(3);
  // With 10 reports the write breaks after 0, 1, 5, 8 and 9 of them, which tries both ends and the
  // middle.
  for (const skip of [0, 1, reports >> 1, reports - 2, reports - 1]) {
    await sendStep('setMacroData', kind, before);
    device.log = [];
    faults[fault]!(device, command, skip);
    const isWritten = await sendStep('setMacroData', kind, after);
    // Four failed sends leave the device open, so the old macros must be back already, without a
    // new start.
    if (fault === 'the device refuses') expect(await held(device, slots, before)).toEqual(before);
    await startAgain(device, kind);
    expect(isWritten, `report ${skip}`).toBe(false);
    expect(await held(device, slots, before), `report ${skip}`).toEqual(before);
    expect(recordOf(kind).value.macroDataList).toEqual(before);
  }
});

test('macros come back to none but the profile in which they were being written', async () => {
  const mouse = await openers.mouse();
  await sendStep('setMacroData', 'mouse', before);
  faults['the cable comes loose at']!(mouse, writes.mouse, 2);
  await sendStep('setMacroData', 'mouse', after);
  const toProfile = async (profile: number) => {
    mouse.firmware.currentProfile = profile;
    await sendStep('getDeviceInfo', 'mouse');
    await sendStep('getMacroData', 'mouse');
    return held(mouse, macroSlots.mouse, before);
  };
  mouse.firmware.currentProfile = 1;
  // The record has to change too: startAgain reads the macros without asking for the device info,
  // and the profile in the record decides which kept macros are written back.
  recordOf('mouse').value.deviceInfo.currentProfile = 1;
  await startAgain(mouse, 'mouse');
  expect(await toProfile(1)).toEqual([]);
  expect(await toProfile(0)).toEqual(before);

  // What is written whole is there to stay.
  await sendStep('setMacroData', 'mouse', after);
  // The whole write dropped the kept copy, so this start must not bring the older macros back.
  await startAgain(mouse, 'mouse');
  expect(await toProfile(0)).toEqual(after);
});
