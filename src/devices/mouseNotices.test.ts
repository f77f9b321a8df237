/*
 * Checks that the program follows what the user changes on the mouse itself: battery, state and
 * above all the hardware profile. The simulated mouse sends notices, which update the record or
 * start a profile switch that is announced on profileSwitchBus. That switch runs on after the
 * notice, so the tests wait for its events or for the record before they look at the library and
 * the firmware.
 */
import { clear } from 'idb-keyval';
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import { zemtoMouse } from '@/config/zemtoMouse';
import { applyChange } from '@/composables/keys/keyBindings';
import { setMouseButton } from '@/composables/mouse/mouseButtons';
import { useMouseBlock } from '@/composables/mouse/useMouseBlock';
import { devices } from '@/store/deviceTable';
import { holdDevice } from '@/store/heldDevice';
import { profileSwitchBus, type ProfileSwitchEvent } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';
import { mouse, plugIn } from '~sim/index';
import { readCompletely } from './completeRead';
import { takeIntoUse } from './inUse';
import { getProfileConfig, saveOpened } from './profiles';
import { useHidDevicesStore } from './store';

const ID = '3141:64256:ZEMTO USB Mouse';

beforeEach(() => clear());

/** No edition serves a mouse yet, so it is entered in the table by hand. */
async function openMouse() {
  const { keyboard: device } = plugIn(mouse());
  const mouseConfig = zemtoMouse('', ['mouseKeys', 'mouseLighting']);
  // The type must be 'mouse', because handleMouseNotify drops notices for other devices.
  devices.set(ID, {
    device: device.vendor,
    isConnected: true,
    deviceType: 'mouse',
    keyboardConfig: null,
    mouseConfig,
  });
  // The order matters: a profile notice is ignored until the record has a firmware version, which
  // comes with the complete read, and saving needs that record.
  await useHidDevicesStore().openDevice(ID);
  await readCompletely(ID);
  await saveOpened(ID);
  return device;
}

it('takes over what changes on the mouse itself', async () => {
  const device = await openMouse();
  device.notice('battery', 1, 42);
  device.notice('state', 2, 3);
  expect(useProtocolStore().deviceStorage).toMatchObject({
    deviceInfo: { chargeStatus: 1, batteryLevel: 42 },
    gameModeInfo: { reportRate: 2, currentDpiIndex: 3 },
  });
});

it('follows a profile switched on the mouse, once', async () => {
  const device = await openMouse();
  const events: ProfileSwitchEvent[] = [];
  const unsubscribe = profileSwitchBus.on((event) => void events.push(event));
  device.switchProfile(2);
  // The same notice again while the first is being followed must not start a second switch: one
  // start and one finish are expected.
  device.notice('profile', 2);
  await vi.waitFor(() => expect(events).toHaveLength(2));
  unsubscribe();
  expect(events[1]).toEqual({ type: 'finish', index: 2, success: true });
  expect(await getProfileConfig(ID)).toMatchObject({ currentProfileIndex: 2 });
  expect((await getProfileConfig(ID))?.profileList).toHaveLength(4);
});

it('ends with the last of several quick presses', async () => {
  const device = await openMouse();
  // Slow answers keep the first switch busy, so that the second press falls into it. The loop then
  // sees that the newest profile is 2 and no longer 1, and reads once more.
  device.latency = 20;
  device.switchProfile(1);
  await vi.waitFor(() => expect(useProtocolStore().deviceStorage.deviceInfo.currentProfile).toBe(1));
  device.switchProfile(2);
  await vi.waitFor(() => expect(profileSwitchBus.isSwitching.value).toBe(false));
  expect(await getProfileConfig(ID)).toMatchObject({ currentProfileIndex: 2 });
});

it('lets the profile that goes have the changes that still wait, buttons and settings', async () => {
  vi.stubGlobal('$message', { error() {}, success() {}, destroyAll() {} });
  const device = await openMouse();
  takeIntoUse(device.vendor);
  device.latency = 5;
  // A button byte and a light byte of the profile switched to, which must not receive the waiting
  // changes.
  const other = () => [device.firmware.profile(1).buttons[2], device.firmware.profile(1).light[0]];
  const before = other();
  const { change } = effectScope().run(() => useMouseBlock('mouseLedEffect'))!;
  change({ dpiMode: 2 }, 'soon');
  const button = { name: 'Right', page: 'MOUSE', param1: 1, value: 2 } as const;
  // Neither change is awaited, so both are still under way when the mouse switches.
  void applyChange(holdDevice(), () => setMouseButton(holdDevice(), 1, button));
  void applyChange(holdDevice(), () => setMouseButton(holdDevice(), 2, button));
  device.switchProfile(1);
  await vi.waitFor(() => expect(useProtocolStore().deviceStorage.deviceInfo.currentProfile).toBe(1));
  await vi.waitFor(() => expect(profileSwitchBus.isSwitching.value).toBe(false));
  expect(other()).toEqual(before);
  const { buttons, light } = device.firmware.profile(0);
  // Both buttons and the DPI mode were set to 2, and all three must land in profile 0, where they
  // were made.
  expect([buttons[2], buttons[6], light[0]]).toEqual([2, 2, 2]);
  const library = await getProfileConfig(ID);
  expect(library?.profileList[0]).toMatchObject({ mouseLedEffect: { dpiMode: 2 } });
  // before[1] is the light byte that profile 1 had at the start.
  expect(library?.profileList[1]).toMatchObject({ mouseLedEffect: { dpiMode: before[1] } });
});
