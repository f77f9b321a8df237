import { tryOnScopeDispose } from '@vueuse/core';
import { ref } from 'vue';
import { orTell } from '@/devices/orTell';
import { sendReport } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { devices } from '@/store/deviceTable';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { repeat } from '@/utils/repeat';
import { waitMs } from '@/utils/timing';
import { encodeWidget } from './widgets';
import type { LiveWidget, WidgetFeed } from './widgets/liveWidget';

const PERIOD = 1000;
const MUSIC_PERIOD = 30;
/** Between the last frame and whatever the screen is told next. */
const REST = 100;

/** Streams one live widget at a time to a screen, until something else is shown there or its page closes. */
export function useLiveWidget(deviceId: string, feed: WidgetFeed) {
  const liveLedId = ref('');
  let running: AbortController | undefined;
  let sending: Promise<boolean> | undefined;
  let stopped: Promise<void> | undefined;
  let isClosed = false;

  function send(widget: LiveWidget) {
    const frame = encodeWidget(widget, widget.draw({ ...feed, now: new Date() }));
    return (sending = sendReport('setLedSyncAnimation', deviceId, frame, widget.source === 'music'));
  }

  async function rest() {
    await sending;
    await waitMs(REST);
  }

  /** Ends when the last frame has arrived, so that none comes after what is sent next. */
  function stop() {
    if (!running) return stopped;
    running.abort();
    running = undefined;
    liveLedId.value = '';
    return (stopped = rest());
  }

  /** Tells whether the screen took the first frame; of those that follow, it may miss some. */
  async function start(widget: LiveWidget) {
    await stop();
    // The screen is cleared before a widget starts, and the page may be left meanwhile.
    if (isClosed) return true;
    const { signal } = (running = new AbortController());
    const isTaken = await orTell(
      deviceId,
      () => send(widget),
      () => $message.error(t('screen_text14')),
    );
    if (!isTaken || signal.aborted) return isTaken;
    liveLedId.value = widget.ledId;
    void repeat(widget.source === 'music' ? MUSIC_PERIOD : PERIOD, signal, () => {
      if (!devices.get(deviceId)?.isConnected) return stop();
      return profileSwitchBus.isSwitching.value || send(widget);
    });
    return true;
  }

  tryOnScopeDispose(() => {
    isClosed = true;
    void stop();
  });
  return { liveLedId, start, stop };
}
