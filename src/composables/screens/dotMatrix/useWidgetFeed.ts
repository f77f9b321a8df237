import { tryOnScopeDispose, useNow } from '@vueuse/core';
import { computed, shallowRef } from 'vue';
import { getHardwareInfo, type HardwareInfo, type MusicEffect } from '@/services/companion';
import { repeat } from '@/utils/repeat';
import type { LiveWidget, WidgetFeed } from './widgets/liveWidget';

const HARDWARE_PERIOD = 1000;

/** What the live widgets of a screen draw from, kept fresh while its page is open. */
export function useWidgetFeed(widgets: LiveWidget[]) {
  const now = useNow({ interval: 1000 });
  const hardware = shallowRef<HardwareInfo>();
  const music = shallowRef<MusicEffect['keys']>();
  const closing = new AbortController();
  tryOnScopeDispose(() => closing.abort());

  /** A service that is missing, or pauses, leaves the last figures. */
  const askHardware = async () => {
    hardware.value = await getHardwareInfo().catch(() => hardware.value);
  };
  if (widgets.some(({ source }) => source === 'hardware'))
    void repeat(HARDWARE_PERIOD, closing.signal, askHardware);

  return computed<WidgetFeed>(() => ({ now: now.value, hardware: hardware.value, music: music.value }));
}
