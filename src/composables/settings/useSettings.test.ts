/*
 * Tests the logic of the settings page against a device placed in the real device table, with
 * sendReport replaced by a mock that accepts writes unless told otherwise. openSettings mounts the
 * composable in an empty component and returns its view and the stored record. The tests then
 * check which writes go out, what the record holds afterwards, and that a question about a reset
 * is withdrawn when its device or profile changes. Fake timers step past the delay with which
 * writes are merged.
 */
import { flushPromises, mount } from '@vue/test-utils';
import type { DialogOptions } from 'naive-ui';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { KeyboardConfig } from '@/config/deviceConfig';
import type { GameModeInfo } from '@/records/deviceRecord';
import { is24GSleeping } from '@/devices/state';
import { withdrawQuestions } from '@/shell/confirm';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { useProtocolStore } from '@/store/protocolStore';
import { useSettings } from './useSettings';

/**
 * Vitest moves vi.mock above the imports, so the mock function has to be hoisted too in order to
 * exist when the factory uses it.
 */
const sent = vi.hoisted(() => vi.fn(async () => true));
vi.mock('@/protocol/sendReport', () => ({ sendReport: sent }));
// Keeps the rest of the router module and replaces useRouter, since no router is installed here.
vi.mock('vue-router', async (original) => ({
  ...(await original<object>()),
  useRouter: () => ({ back: vi.fn() }),
}));

/** The settings page's logic over a device with these features and this stored record. */
function openSettings(config: Partial<KeyboardConfig>, stored: Partial<GameModeInfo>) {
  devices.set('k', {
    device: { productName: 'K' } as HIDDevice,
    isConnected: true,
    deviceType: 'keyboard',
    keyboardConfig: {
      connectType: 'USB',
      keyList: [],
      routesName: ['settings'],
      ...config,
    } as unknown as KeyboardConfig,
    mouseConfig: null,
  });
  // Must be set before mounting, because the composable takes hold of the current device while it
  // is set up.
  currentDeviceId.value = 'k';
  const record = useProtocolStore().recordOf('k');
  record.value.gameModeInfo = stored as GameModeInfo;
  let view!: ReturnType<typeof useSettings>;
  // Setup runs during mount, so view is filled by the time the function returns. The component
  // renders nothing.
  mount({ setup: () => ((view = useSettings()), () => null) });
  return { view, record };
}

/** The page's dialogs, which can be confirmed also while they fade. */
function watchQuestions() {
  const asked: DialogOptions[] = [];
  const destroy = vi.fn();
  vi.stubGlobal('$dialog', { warning: (options: DialogOptions) => (asked.push(options), { destroy }) });
  // Presses yes on the first question even after destroy was called, as the fake dialog doesn't go
  // away. This lets a test show that a late yes has no effect.
  return { asked, destroy, confirm: () => asked[0]!.onPositiveClick!(new MouseEvent('click')) };
}

afterEach(() => {
  vi.useRealTimers();
  // Clears the recorded calls but leaves the default answer of true in place.
  sent.mockClear();
  // This ref is shared by the whole module, so a sleeping keyboard would otherwise reach into the
  // next test.
  is24GSleeping.value = false;
});

describe('useSettings', () => {
  it('merges quick changes into one write and keeps the fields of other views', async () => {
    vi.useFakeTimers();
    const { view, record } = openSettings({}, { keyDelay: 3, officeMode: 2, fnSwitch: 1 });
    // Four changes without a pause between them: one write must go out, with the last value, 1.
    for (const value of [4, 5, 2, 1]) {
      view.keyDelay.value = value;
      view.handleSaveKeyboardSettings();
    }
    await vi.advanceTimersByTimeAsync(300);
    expect(sent).toHaveBeenCalledTimes(1);
    expect(sent).toHaveBeenCalledWith(
      'setGameMode',
      'k',
      expect.objectContaining({ keyDelay: 1, officeMode: 2, fnSwitch: 1 }),
    );
    // Without endurance modes in the configuration, the power mode is written as 0.
    expect(record.value.gameModeInfo).toMatchObject({ keyDelay: 1, powerMode: 0 });
  });

  it('shows and keeps what the device has when it does not take a change', async () => {
    vi.useFakeTimers();
    const { view, record } = openSettings({}, { keyDelay: 3 });
    // Refuses the next write alone; later ones are accepted again.
    sent.mockResolvedValueOnce(false);
    view.keyDelay.value = 5;
    view.handleSaveKeyboardSettings();
    await vi.runAllTimersAsync();
    expect(record.value.gameModeInfo?.keyDelay).toBe(3);
    expect(view.keyDelay.value).toBe(3);
  });

  it('keeps a change that is made while another one is written', async () => {
    vi.useFakeTimers();
    const { view, record } = openSettings({}, { keyDelay: 3 });
    // Makes the second change from inside the first write, when the first value has not yet
    // reached the record. Both must be there at the end, so the second write has to build on the
    // first.
    sent.mockImplementationOnce(async () => {
      view.changeSetting('isDisableWinKey', true);
      return true;
    });
    view.changeSetting('keyDelay', 5);
    await vi.runAllTimersAsync();
    expect(record.value.gameModeInfo).toMatchObject({ keyDelay: 5, isDisableWinKey: true });
  });

  it('starts sleep at one minute and sends none when it is switched off', async () => {
    vi.useFakeTimers();
    const { view, record } = openSettings({ connectType: '2.4G' }, { sleepTime: 0 });
    view.isOpenSleepMode.value = true;
    // The switch is set before the handler, as the handler changes the time and not the switch
    // itself. A time of 0 then becomes 1.
    view.handleSleepModeToggle(true);
    await vi.advanceTimersByTimeAsync(300);
    expect(record.value.gameModeInfo?.sleepTime).toBe(1);
    view.isOpenSleepMode.value = false;
    view.handleSleepModeToggle(false);
    await vi.advanceTimersByTimeAsync(300);
    expect(record.value.gameModeInfo?.sleepTime).toBe(0);
  });

  const enduranceConfig = [1, 2, 3].map((value) => ({ value, name: '', min: 1, max: 2 }));
  it.each([
    {
      name: 'cable, power saving',
      connectType: 'USB',
      wirelessReportRate: 0,
      mode: 1,
      expected: { reportRate: 3 },
    },
    {
      name: 'cable, esports',
      connectType: 'USB',
      wirelessReportRate: 0,
      mode: 3,
      expected: { reportRate: 6 },
    },
    {
      name: '2.4 GHz, power saving',
      connectType: '2.4G',
      wirelessReportRate: 2000,
      mode: 1,
      expected: { reportRate: 5, wirelessReportRate: 1000 },
    },
  ] as const)(
    'ties the report rate to the power mode: $name',
    async ({ connectType, wirelessReportRate, mode, expected }) => {
      vi.useFakeTimers();
      const { view, record } = openSettings(
        { connectType, settingsConfig: { enduranceConfig } },
        { powerMode: 2, reportRate: 5, wirelessReportRate },
      );
      // Modes count from 1 and the array from 0, so mode 3 is the entry at index 2.
      view.handleEnduranceClick(enduranceConfig[mode - 1]!);
      await vi.advanceTimersByTimeAsync(300);
      // In the wireless case the stored code 5 stays, and the wireless rate goes from 2000 to
      // 1000. Over the cable, code 5 becomes 3 or 6.
      expect(record.value.gameModeInfo).toMatchObject({ powerMode: mode, ...expected });
      expect(view.isReportRateLocked.value).toBe(mode === 1);
    },
  );

  it('keeps the record when the device does not take the reset', async () => {
    vi.useFakeTimers();
    const { confirm } = watchQuestions();
    const { view, record } = openSettings({}, {});
    // An accepted reset deletes this field, so finding it afterwards shows that the refusal
    // stopped the handler in time.
    record.value.magneticAxisRTConfig = { currentModeName: 'custom' };
    sent.mockResolvedValueOnce(false);
    // Can't be awaited here: the promise stays open until the question is answered on the next
    // line.
    void view.handleResetAll();
    confirm();
    await flushPromises();
    expect(sent).toHaveBeenCalledWith('resetAll', 'k');
    expect(record.value.magneticAxisRTConfig).toBeDefined();
    vi.clearAllTimers();
  });

  // Puts a different device object under the same id, which a comparison of ids alone would miss.
  const plugInTwin = () => devices.set('k', { ...devices.get('k')!, device: {} as HIDDevice });
  it.each<[string, (question: DialogOptions) => unknown]>([
    ['it is closed', ({ onClose }) => onClose?.()],
    ['Escape is pressed', ({ onEsc }) => onEsc?.()],
    ['its keyboard falls asleep', () => (is24GSleeping.value = true)],
    ['its view goes', withdrawQuestions],
    ['its device is pulled', () => devices.delete('k')],
    ['its device loses the radio link', () => (devices.get('k')!.isConnected = false)],
    ['another device gets its id', plugInTwin],
    [
      'its device changes the profile',
      () => {
        // A whole switch, start and finish, that the user did not ask for on the page.
        profileSwitchBus.emit({ type: 'start', index: 1, isUnasked: true });
        profileSwitchBus.emit({ type: 'finish', index: 1, success: true });
      },
    ],
  ])('takes the question about a reset back when %s', async (_, happen) => {
    const { asked, confirm, destroy } = watchQuestions();
    void openSettings({}, {}).view.handleResetAll();
    happen(asked[0]!);
    await flushPromises();
    expect(destroy).toHaveBeenCalled();
    // The yes comes after the question was taken back and must not send a reset.
    confirm();
    await flushPromises();
    expect(sent).not.toHaveBeenCalled();
  });

  it('offers no reset of a device that took the place of its own', async () => {
    const { asked } = watchQuestions();
    const { view } = openSettings({}, {});
    // The device is replaced before the reset is asked for, so not even the question may appear.
    plugInTwin();
    void view.handleResetAll();
    await flushPromises();
    expect(asked).toEqual([]);
    expect(sent).not.toHaveBeenCalled();
  });
});
