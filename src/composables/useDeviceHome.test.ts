/*
 * Runs the start view's composable in a mounted component, with a router in memory and simulated
 * keyboards, and checks the route, the current device and the messages. Most cases plug devices in
 * first, let the store find them, then open the view and act on it. The last one follows a card's
 * colour through hovering, clicking and storage.
 */
import { mount } from '@vue/test-utils';
import { beforeEach, expect, it, vi } from 'vitest';
import { createMemoryHistory, createRouter } from 'vue-router';
import { useProtocol } from '@/composables/useProtocol';
import { useHidDevicesStore } from '@/devices/store';
import { currentDeviceId } from '@/store/deviceTable';
import { kavri1k, kavri8k, plugIn, receiver } from '~sim/index';
import { useDeviceCard } from './useDeviceCard';
import { useDeviceHome } from './useDeviceHome';

const message = { error: vi.fn(), warning: vi.fn(), success: vi.fn() };

beforeEach(() => {
  vi.restoreAllMocks();
  vi.stubGlobal('$loadingBar', { start() {}, finish() {}, error() {} });
  vi.stubGlobal('$message', message);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // One message object serves all cases, so calls from one must not be counted in the next.
  for (const toast of Object.values(message)) toast.mockClear();
});

async function openHome(address = '/') {
  const view = { render: () => null };
  // A device leads to the first of its views that has a route here, which is why the cases end at
  // customKeys.
  const router = createRouter({
    history: createMemoryHistory(),
    routes: ['home', 'customKeys', 'keyTest'].map((name) => ({
      name,
      path: name === 'home' ? '/' : `/${name}`,
      component: view,
    })),
  });
  // The composable looks at the query as soon as it is set up, so the address must be settled
  // before mounting.
  await router.push(address);
  let home!: ReturnType<typeof useDeviceHome>;
  // Setup runs during mount, so home is assigned when mount returns. The composable needs a
  // component for its router and its mounted hook.
  mount({ setup: () => ((home = useDeviceHome()), () => null) }, { global: { plugins: [router] } });
  return { home, path: () => router.currentRoute.value.path };
}

it('reads a clicked device and leads to its first view', async () => {
  plugIn(kavri8k(), kavri1k());
  await useHidDevicesStore().initialize();
  const { home, path } = await openHome();
  // Cards keep the order of the store's devices, so the second is the KAVRI 1K.
  const { deviceId } = home.cards.value[1]!;
  await home.handleClickDevice(deviceId);
  expect(currentDeviceId.value).toBe('3141:32982:KAVRI 1K');
  expect(useProtocol().wheelKeys.value).toHaveLength(3);
  expect(path()).toBe('/customKeys');
});

it.each([
  ['a wired keyboard that does not answer', kavri8k(), 'message_tarvolux_error'],
  ['a sleeping keyboard behind its receiver', receiver(), 'message_tarvolux_error2'],
  ['corrupted firmware without a newer image', kavri8k({ corrupted: true }), 'firmware_corrupted'],
])('stays at home for %s', async (_, device, text) => {
  plugIn(device);
  await useHidDevicesStore().initialize();
  const { home, path } = await openHome();
  // The view itself opens a keyboard that needs firmware.
  await vi.waitFor(() => expect(home.isLoading.value).toBe(false));
  // Silenced only after it was found, so that the reading fails and not the search. Corrupted
  // firmware has to answer, or its state would stay unknown.
  device.silent = text !== 'firmware_corrupted';
  await home.handleClickDevice(currentDeviceId.value);
  expect(message.error).toHaveBeenLastCalledWith(text);
  expect(path()).toBe('/');
});

it('takes in a receiver that was chosen while its keyboard slept, at the key that wakes it', async () => {
  // Not granted yet, so initializing finds nothing and the chooser has to bring it in.
  const { keyboard } = plugIn(Object.assign(receiver(), { granted: false, silent: true }));
  await useHidDevicesStore().initialize();
  const { home, path } = await openHome();
  await home.handleAddDevice();
  expect(message.error.mock.calls).toEqual([['message_tarvolux_error2']]);
  expect(keyboard.granted).toBe(true);

  keyboard.wake();
  // Shift is not one of the keys that work the page, so it starts a search for the silent
  // receiver's keyboard.
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Shift' }));
  // The key listener doesn't wait for its search, so the card appears some time later.
  await vi.waitFor(() => expect(home.cards.value).toHaveLength(1));
  await home.handleClickDevice(home.cards.value[0]!.deviceId);
  expect(path()).toBe('/customKeys');
});

it('says nothing more about a device whose reading was cancelled', async () => {
  const { keyboard } = plugIn(kavri8k());
  await useHidDevicesStore().initialize();
  const { home, path } = await openHome();
  // Slows the answers down, so that the cancelling falls into the middle of the reading.
  keyboard.latency = 5;
  const reading = home.handleClickDevice(currentDeviceId.value);
  await vi.waitFor(() => expect(home.isLoading.value).toBe(true));
  await home.handleCancel();
  // Waits for the click to end, so that an error it raised late would still be counted.
  await reading;
  expect(message.warning).toHaveBeenCalledWith('link_state');
  expect(message.error).not.toHaveBeenCalled();
  expect(home.isLoading.value).toBe(false);
  expect(path()).toBe('/');
});

it('opens the model that a link names', async () => {
  plugIn(kavri8k(), kavri1k());
  // The query arrives as text: the ids are turned into numbers, and %20 stands for the space in
  // the name.
  const { path } = await openHome('/?vendorId=3141&productId=32982&productName=KAVRI%201K');
  await vi.waitFor(() => expect(path()).toBe('/customKeys'));
  expect(currentDeviceId.value).toBe('3141:32982:KAVRI 1K');
});

it('shows a keyboard without hardware', async () => {
  plugIn(kavri8k());
  const { home, path } = await openHome();
  await home.handleDemoMode();
  expect(useProtocol().keyList.value.flat()).toHaveLength(108);
  expect(path()).toBe('/customKeys');
});

it('keeps the colour chosen for a keyboard that comes in several', async () => {
  plugIn(kavri8k());
  const store = useHidDevicesStore();
  await store.reconnectDevices();
  const id = currentDeviceId.value;
  const entry = store.devices.get(id)!;
  const colors = ['black', 'white'].map((name) => ({ name, keyboardImg: `${name}.png`, pointBg: name }));
  // Set before the card is created, because a card reads its colours once.
  entry.keyboardConfig = { ...entry.keyboardConfig!, otherConfig: { keyboardColorList: colors } };

  const card = useDeviceCard(id);
  card.handleColorHover('white');
  expect(card.photo.value).toMatch(/white\.png$/);
  card.handleColorLeave();
  // With no colour kept or hovered, the first in the list is shown.
  expect(card.photo.value).toMatch(/black\.png$/);

  card.handleColorClick('white');
  // A second card for the same id starts from storage, which shows that the click was stored.
  expect(useDeviceCard(id).photo.value).toMatch(/white\.png$/);
  // Hovering has no effect while a colour is kept.
  card.handleColorHover('black');
  expect(card.photo.value).toMatch(/white\.png$/);
  // A second click on the kept colour lets it go and removes its stored entry.
  card.handleColorClick('white');
  expect(localStorage.getItem(`color-${id}`)).toBeNull();
});
