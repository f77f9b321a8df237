import { clear } from 'idb-keyval';
import { beforeEach, expect, it, vi } from 'vitest';
import { zemtoMouse } from '@/config/zemtoMouse';
import { devices } from '@/store/deviceTable';
import { profileSwitchBus, type ProfileSwitchEvent } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';
import { mouse, plugIn } from '~sim/index';
import { readCompletely } from './completeRead';
import { getProfileConfig, syncHardwareProfiles } from './profiles';
import { useHidDevicesStore } from './store';

const ID = '3141:64256:ZEMTO USB Mouse';

beforeEach(() => clear());

/** No edition serves a mouse yet, so it is entered in the table by hand. */
async function openMouse() {
  const { keyboard: device } = plugIn(mouse());
  const mouseConfig = zemtoMouse('', ['mouseKeys', 'mouseLighting']);
  devices.set(ID, {
    device: device.vendor,
    isConnected: true,
    deviceType: 'mouse',
    keyboardConfig: null,
    mouseConfig,
  });
  await useHidDevicesStore().openDevice(ID);
  await readCompletely(ID);
  await syncHardwareProfiles(ID);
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
  device.notice('profile', 2);
  await vi.waitFor(() => expect(events).toHaveLength(2));
  unsubscribe();
  expect(events[1]).toEqual({ type: 'finish', index: 2, success: true });
  expect(await getProfileConfig(ID)).toMatchObject({ currentProfileIndex: 2 });
  expect((await getProfileConfig(ID))?.profileList).toHaveLength(4);
});
