/*
 * Tests the lighting page's logic end to end: useLighting runs in a mounted component, a simulated
 * keyboard answers, and the reports it received are the evidence. open() prepares the keyboard's
 * effect, connects it and mounts the page; a test then acts on the page, lets time pass with
 * settle() and compares the modes sent or the number of reports. Profile switches are mostly
 * played by emitting on profileSwitchBus, where a start has to come before its finish.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { defineComponent, effectScope, h } from 'vue';
import { kavri1k, kavri8k, receiver } from '~sim/index';
import { useProtocol } from '@/composables/useProtocol';
import { useProfiles } from '@/composables/useProfiles';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { sendReport } from '@/protocol/sendReport';
import { showCompleteRead } from '@/devices/completeRead';
import { devices } from '@/store/deviceTable';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import type { PickedColor } from './useColorPicker';
import { useLighting } from './useLighting';
import { useLightingPane } from './useLightingPane';

// Pages left mounted would go on reacting to the stores and the bus that the next test uses.
enableAutoUnmount(afterEach);

/**
 * Second byte of the reports that set the key lights' effect; their byte 8 is the mode.
 */
const SET_EFFECT = 0x23;

// The fake clock also moves along with real time, so waiting that no test advances by hand can
// still end.
beforeEach(() => void vi.useFakeTimers({ shouldAdvanceTime: true }));
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Long enough for the writes and reads that a step sets off to reach the keyboard.
 */
const settle = () => vi.advanceTimersByTimeAsync(1500);

async function open(
  keyboard = kavri1k(),
  lightingConfig: KeyboardConfig['lightingConfig'] = {},
  mode = 1,
  changes: Partial<KeyboardConfig> = {},
) {
  // The first byte of the stored effect is its mode. It has to be there before the keyboard is
  // opened and read.
  keyboard.memory.ledEffect[0] = mode;
  const opened = await openKeyboard(keyboard, { lightingConfig, ...changes });
  await sendReport('deviceInit');
  showCompleteRead(opened.deviceId);
  let page!: ReturnType<typeof useLighting>;
  const view = mount(
    defineComponent(() => {
      // Called in a component's setup, so that unmounting the view ends what the page started.
      page = useLighting();
      return () => h('div');
    }),
  );
  // The modes sent so far, oldest first. Comparing the whole list also catches a write too many.
  const modes = () => keyboard.received(SET_EFFECT).map((bytes) => bytes[8]);
  return { ...opened, page, view, modes };
}

// Mode 255 is the animation. Without an animation tab the page replaces it with effect 11; with
// one it sends 255 and opens the tab.
test('a keyboard left in its animation gets an effect, or the animation tab where there is one', async () => {
  const plain = await open(kavri8k(), {}, 255);
  await settle();
  expect(plain.modes()).toEqual([11]);
  expect(plain.page.isOpenLight.value).toBe(true);
  // The first page goes before the second keyboard is opened, so that only one page is at work.
  plain.view.unmount();

  const animated = await open(kavri1k(), { isShowGifEffect: true }, 255);
  await settle();
  expect(animated.modes()).toEqual([255]);
  expect(animated.page.activeLightingTab.value).toBe('gif');
});

test.each([254, 128])(
  'effect %i comes back after an animation and when the light goes on again',
  async (mode) => {
    const { page, modes } = await open(kavri1k(), { isShowGifEffect: true, customEffect: [254] }, mode);
    for (const step of [
      () => page.handleTabChange('gif'),
      () => page.handleTabChange('color'),
      () => page.handleUpdateOpenLight(false),
      () => page.handleUpdateOpenLight(true),
    ]) {
      step();
      await settle();
    }
    // One write for each step: the animation, the effect again, 0 for light off, and the effect
    // once more.
    expect(modes()).toEqual([255, mode, 0, mode]);
  },
);

test('an effect comes back in its own profile only, also after the page was left', async () => {
  const { page, view, modes } = await open(kavri1k(), { isShowGifEffect: true }, 7);
  const { initProfileConfig, handleCreateProfile, handleSwitchProfile } = useProfiles();
  await initProfileConfig();
  await handleCreateProfile();
  page.handleTabChange('gif');
  await settle();
  // From here on the mounted page can't supply the effect; effectOf works with a fresh useLighting
  // for each profile.
  view.unmount();
  const effectOf = async (profile: number) => {
    await handleSwitchProfile(profile);
    const scope = effectScope();
    const lighting = scope.run(useLighting)!;
    lighting.handleTabChange('color');
    // Off and on again makes the page choose the effect to return to, and the last mode sent shows
    // its choice.
    lighting.handleUpdateOpenLight(false);
    await settle();
    lighting.handleUpdateOpenLight(true);
    await settle();
    scope.stop();
    return modes().at(-1);
  };
  expect(await effectOf(1)).toBe(11);
  // Profile 1 got 11, so the 7 of profile 0 neither leaked into it nor was lost by the visit
  // there.
  expect(await effectOf(0)).toBe(7);
});

test('a refused effect gives way to the one that the device has', async () => {
  const { keyboard, page, record } = await open();
  // Taken before the change, as the record is compared with it afterwards.
  const { brightness } = record.value.ledEffect!;
  keyboard.silent = true;
  quietConsole();
  page.handleUpdateLedEffectPatch({ brightness: 2 });
  // Leaves time for the unanswered write to be given up; the page and the record must then both
  // show the old brightness.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(page.ledEffect.value?.brightness).toBe(brightness);
  expect(record.value.ledEffect?.brightness).toBe(brightness);
});

test('a profile keeps its effect while another tab is open', async () => {
  const { page, modes } = await open(kavri1k(), { isShowGifEffect: true });
  page.handleTabChange('gif');
  await settle();
  profileSwitchBus.emit({ type: 'start', index: 1 });
  profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
  await settle();
  // The single 255 comes from opening the tab. The finished switch must add no write, which would
  // replace the new profile's effect.
  expect(modes()).toEqual([255]);
});

test('a profile that plays an animation keeps it, and its tab opens', async () => {
  const { page, modes, record } = await open(kavri1k(), { isShowGifEffect: true });
  profileSwitchBus.emit({ type: 'start', index: 1 });
  // Plays the part of the new profile's effect arriving in the middle of the switch.
  page.ledEffect.value = { ...record.value.ledEffect!, mode: 255 };
  profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
  await settle();
  expect(page.activeLightingTab.value).toBe('gif');
  expect(modes()).toEqual([255]);
});

test('colours that custom light never shows are not read', async () => {
  const { keyboard, page } = await open(kavri1k(), { isEnableLightSync: true }, 128);
  await settle();
  // Counted after settling, so the reports from opening the page don't matter; from here on custom
  // light must cause none.
  const { length } = keyboard.received();
  await settle();
  expect(keyboard.received()).toHaveLength(length);
  page.handleUpdateOpenLight(false);
  await settle();
  // The write that turns the light off is not enough to pass this; the repeated colour reads are.
  expect(keyboard.received().length).toBeGreaterThan(length + 2);
});

test.each([
  ['by cable', kavri1k, 'USB'],
  ['through a receiver', receiver, '2.4G'],
] as const)(
  'shows the colours read %s, and stops when the page closes',
  async (_name, model, connectType) => {
    const keyboard = model();
    // Mode 1 in red 248, which is the colour expected of the keys below.
    keyboard.memory.ledEffect.set([1, 248, 0, 0], 0);
    keyboard.memory.ledEffect[8] = 0;
    // The connection type decides which command reads the colours: USB uses another than the
    // wireless link.
    const { page, view } = await open(keyboard, { isEnableLightSync: true }, 1, { connectType });
    await settle();
    const keys = page.displayKeyList.value.flat();
    // A set with one entry proves that all keys have this colour; a key without one would add
    // undefined.
    expect(new Set(keys.map(({ value }) => page.lights.value?.get(value)))).toEqual(
      new Set(['rgb(248, 0, 0)']),
    );
    // While live colours are shown the keys carry no legends.
    expect(keys.every(({ name }) => name === '')).toBe(true);

    view.unmount();
    const { length } = keyboard.received();
    await settle();
    expect(keyboard.received()).toHaveLength(length);
  },
);

test('custom light is painted in its own colour, whichever colour of another effect was chosen last', async () => {
  const { page } = await open(kavri1k(), { customEffect: [254] }, 254);
  const pane = effectScope().run(() => useLightingPane(page))!;
  // Chosen while effect 254 is on. It must not decide how a key is painted after the change to
  // 128.
  pane.rgbType.value = 1;
  page.handleLightingModeChange(useProtocol().lightingList.value.find(({ value }) => value === 128)!);
  // Painting applies to the selected keys, so one has to be selected before the colour is picked.
  page.selection.selectKeys([{ row: 0, col: 0 }]);
  pane.handleColorChange({ red: 255, green: 0, blue: 0 } as PickedColor);
  await settle();
  expect(useProtocol().customLedData.value[page.keyboardConfig.keyList[0]![0]!.value]).toMatchObject({
    red: 255,
  });
});

test('a keyboard that went is asked for no colours', async () => {
  const { keyboard, deviceId } = await open(kavri1k(), { isEnableLightSync: true });
  await settle();
  devices.get(deviceId)!.isConnected = false;
  await settle();
  // Counted some time after the connection went, so a read that was already under way isn't held
  // against the page.
  const { length } = keyboard.received();
  await settle();
  expect(keyboard.received()).toHaveLength(length);
});

test('keys painted one by one keep their legends and colours while the lights are read', async () => {
  const { page } = await open(kavri1k(), { isEnableLightSync: true }, 128);
  // Only key 0 gets a colour. Key 33 has no entry and must show black, not a colour read from the
  // device, and keep its legend Q.
  useProtocol().customLedData.value = [{ ledId: 0, red: 1, green: 2, blue: 3 }];
  await settle();
  const keys = page.displayKeyList.value.flat();
  expect(keys.find(({ value }) => value === 0)?.bgColor).toBe('rgb(1, 2, 3)');
  expect(keys.find(({ value }) => value === 33)).toMatchObject({ name: 'Q', bgColor: 'rgb(0, 0, 0)' });
});

test('an animation that was sent is shown, also when a profile brought another effect', async () => {
  const { page, modes, record } = await open(kavri1k(), { isShowGifEffect: true });
  page.handleTabChange('gif');
  await settle();
  page.playAnimation();
  await settle();
  // Opening the tab already sent 255, so playing the animation adds no second write.
  expect(modes()).toEqual([255]);
  // Mode 7 stands for what another profile brought; the animation is no longer the current effect,
  // so playing it has to send 255 again.
  page.ledEffect.value = { ...record.value.ledEffect!, mode: 7 };
  page.playAnimation();
  await settle();
  expect(modes()).toEqual([255, 255]);
});
