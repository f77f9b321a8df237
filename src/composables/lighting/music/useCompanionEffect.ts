import { tryOnScopeDispose } from '@vueuse/core';
import type { KeyboardConfig } from '@/config/deviceConfig';
import {
  closeMusicEffect,
  getMusicEffect,
  setMusicEffect,
  uploadKeyboardLayout,
  type CompanionColor,
  type MusicServiceLayout,
} from '@/services/companion';
import { columnsOfRow, pictureWidthOf } from '../streams/keyColorGrid';
import { useCompanionLink } from '../streams/useCompanionLink';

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

/** A start must not reach the service before the end that was asked for earlier. */
let ending: Promise<unknown> = Promise.resolve();

/** Ends whatever the service draws; where it doesn't run, there is nothing to end. */
export function endCompanionEffect() {
  ending = closeMusicEffect().catch(() => undefined);
}

/**
 * Lets the companion service draw on a layout of lights. `effect` tells what: five numbers joined by "&". Call `ask` once
 * a frame, also while the service is lost; `onColors` gets the lights' colours, `onLost` is called once for a loss.
 */
export function useCompanionEffect(
  layout: MusicServiceLayout,
  effect: () => string,
  { onColors, onLost }: { onColors: (keys: CompanionColor[]) => void; onLost: () => void },
) {
  /** What the service knows; after a loss it may have started anew. */
  let knowsLayout = false;
  let current = '';
  const forget = () => {
    knowsLayout = false;
    current = '';
  };
  const link = useCompanionLink(() => {
    forget();
    onLost();
  });

  async function readColors(signal: AbortSignal) {
    const wanted = effect();
    if (!knowsLayout) {
      await ending;
      await uploadKeyboardLayout(encodeLayout(layout), signal);
      signal.throwIfAborted();
      knowsLayout = true;
    }
    if (wanted !== current) {
      await setMusicEffect(wanted, signal);
      signal.throwIfAborted();
      current = wanted;
    }
    return getMusicEffect(signal);
  }

  /** Ends the service's drawing and what is being waited for. */
  function rest() {
    link.rest();
    if (knowsLayout) endCompanionEffect();
    forget();
  }

  tryOnScopeDispose(() => {
    forget();
    endCompanionEffect();
  });
  return {
    isAnswering: link.isAnswering,
    hasAnswered: link.hasAnswered,
    ask: () => link.ask(readColors, ({ keys }) => keys && onColors(keys)),
    rest,
  };
}
