import { tryOnScopeDispose, useNow } from '@vueuse/core';
import { shallowRef } from 'vue';
import { useCompanionEffect } from '@/composables/lighting/music/useCompanionEffect';
import type { KeyboardConfig } from '@/config/deviceConfig';
import {
  getHardwareInfo,
  type HardwareInfo,
  type CompanionColor,
  type MusicServiceLayout,
} from '@/services/companion';
import { repeat } from '@/utils/repeat';
import type { LedScreen } from './ledAnimation';
import type { LiveWidget, WidgetFeed } from './widgets/liveWidget';

const HARDWARE_PERIOD = 1000;
const MUSIC_PERIOD = 50;
/** Mode and amplitude, without a background. */
const MUSIC_EFFECT = '2&30&0&0&0';

/** The screen as a keyboard with a key for each light, on which the companion service can draw. */
function screenLayoutOf(config: KeyboardConfig, { cols, rows }: LedScreen): MusicServiceLayout {
  const { name, vendorId, productId, connectType } = config;
  const keys = Array.from({ length: rows * cols }, (_, code) => ({
    row: Math.floor(code / cols),
    col: code % cols,
    name: '',
    code,
  }));
  return {
    name,
    vendorId,
    productId,
    deviceMode: connectType === 'USB' ? 0 : 1,
    layouts: { rows, cols, keys },
  };
}

/** What the live widgets of a screen draw from, kept fresh while its page is open. */
export function useWidgetFeed(widgets: LiveWidget[], config: KeyboardConfig, screen: LedScreen) {
  const now = useNow({ interval: 1000 });
  const hardware = shallowRef<HardwareInfo>();
  const music = shallowRef<CompanionColor[]>();

  const closing = new AbortController();
  tryOnScopeDispose(() => closing.abort());
  const needs = (source: LiveWidget['source']) => widgets.some((widget) => widget.source === source);

  /** A service that pauses leaves its last figures; who chooses a widget without any is told. */
  async function askHardware() {
    hardware.value = await getHardwareInfo().catch(() => hardware.value);
  }
  if (needs('hardware')) void repeat(HARDWARE_PERIOD, closing.signal, askHardware);

  if (needs('music')) {
    const companion = useCompanionEffect(screenLayoutOf(config, screen), () => MUSIC_EFFECT, {
      onColors: (keys) => (music.value = keys),
      onLost() {},
    });
    void repeat(MUSIC_PERIOD, closing.signal, companion.ask);
  }

  /** Whoever draws from it follows only what he reads. */
  const feed: WidgetFeed = {
    get now() {
      return now.value;
    },
    get hardware() {
      return hardware.value;
    },
    get music() {
      return music.value;
    },
  };
  return feed;
}
