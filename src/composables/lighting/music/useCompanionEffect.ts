import { tryOnScopeDispose } from '@vueuse/core';
import { ref } from 'vue';
import type { KeyboardConfig } from '@/config/deviceConfig';
import {
  closeMusicEffect,
  getMusicEffect,
  setMusicEffect,
  uploadKeyboardLayout,
  type MusicEffect,
  type MusicServiceLayout,
} from '@/services/companion';
import { columnsOfRow, pictureWidthOf } from '../streams/keyColorGrid';

/** Where a keyboard's lit keys lie, for the companion service. */
export function musicServiceLayoutOf(config: KeyboardConfig): MusicServiceLayout {
  const { name, vendorId, productId, connectType, keyList } = config;
  const keys = keyList.flatMap((rowKeys, row) => {
    const columns = columnsOfRow(config, row);
    return rowKeys.flatMap(({ keyCode, value, name: keyName, disabledLight }, position) =>
      disabledLight
        ? []
        : {
            row,
            col: columns[position]!,
            code: keyCode,
            index: value,
            name: keyName,
            ...(disabledLight !== undefined && { disabledLight }),
          },
    );
  });
  return {
    name,
    vendorId,
    productId,
    deviceMode: connectType === 'USB' ? 0 : 1,
    layouts: { rows: keyList.length, cols: pictureWidthOf(config), keys },
  };
}

function encodeLayout(layout: MusicServiceLayout) {
  const bytes = new TextEncoder().encode(JSON.stringify(layout));
  return encodeURIComponent(btoa(String.fromCharCode(...bytes)));
}

/**
 * Lets the companion service draw on a layout of lights. `effect` tells what: five numbers joined by "&". Call `ask` once
 * a frame; `onColors` gets the lights' colours, `onLost` is called when the service doesn't answer.
 */
export function useCompanionEffect(
  layout: MusicServiceLayout,
  effect: () => string,
  { onColors, onLost }: { onColors: (keys: MusicEffect['keys']) => void; onLost: () => void },
) {
  /** Whether the service answered when it was last asked; open until the first answer. */
  const isAnswering = ref<boolean>();
  let request: AbortController | undefined;
  /** The effect that the service draws. */
  let current = '';

  async function readColors(signal: AbortSignal) {
    const wanted = effect();
    if (!current) await uploadKeyboardLayout(encodeLayout(layout), signal);
    if (wanted !== current && !signal.aborted) {
      current = wanted;
      await setMusicEffect(wanted, signal);
    }
    return getMusicEffect(signal);
  }

  /** Ends the service's drawing and what is being waited for. */
  function rest() {
    request?.abort();
    request = undefined;
    if (current) closeMusicEffect().catch((error) => console.warn('The music effect was not closed', error));
    current = '';
  }

  async function ask() {
    if (request) return;
    const { signal } = (request = new AbortController());
    try {
      const { keys } = await readColors(signal);
      if (signal.aborted) return;
      request = undefined;
      isAnswering.value = true;
      onColors(keys);
    } catch (error) {
      if (signal.aborted) return;
      console.warn('The companion service draws no colours', error);
      isAnswering.value = false;
      current = '';
      rest();
      onLost();
    }
  }

  tryOnScopeDispose(rest);
  return { isAnswering, ask, rest };
}
