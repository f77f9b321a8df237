/*
 * Turns a bound key into what one line of a list shows: its type, the names of the keys that share
 * the binding, the named effects and, for SOCD, the mode. The effects come from the parameters
 * that the action's page uses, and those without a name are dropped. Deletion goes through
 * `unbind`, on the device held when the composable was set up.
 */
import type { LayoutKey, UserKey } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import { holdDevice } from '@/store/heldDevice';
import { useProtocolStore } from '@/store/protocolStore';
import { socdModes, typeOf, unbind } from './advancedBindings';
import { boundTogether, isPair } from './keyBindings';
import { useKeyNames } from './useKeyNames';

/** What a binding does: keys to press, each with the catalogue key of the moment it belongs to. */
interface Effect {
  usage?: number;
  when?: TextKey;
}

function effectsOf({ page, value, param1, param2, param3 }: UserKey): Effect[] {
  switch (page) {
    case 'MT':
      return [
        { usage: param1, when: 'mt_icon1' },
        { usage: param2, when: 'mt_icon2' },
      ];
    case 'END':
      return [
        { usage: param1, when: 'end_icon1' },
        { usage: param2, when: 'end_icon2' },
      ];
    case 'TGL':
      return [{ usage: value }];
    case 'CB':
    case 'MPT':
      return [{ usage: param1 }, { usage: param2 }, { usage: param3 }];
    case 'DKS': {
      // The action holds only the index of its record; the usages stand in the device's table.
      // Without a record all four are undefined.
      const slot = useProtocolStore().deviceStorage.magneticAxisDKS?.find(({ index }) => index === value);
      return [slot?.action1, slot?.action2, slot?.action3, slot?.action4].map((usage) => ({ usage }));
    }
    // RS and SOCD end here too: their keys and mode describe them.
    default:
      return [];
  }
}

/** The list of bindings in words, and their deletion. */
export function useBindingList() {
  const { nameOfKey, nameOfUsage } = useKeyNames();

  /** One line of the list. */
  function describe(key: LayoutKey) {
    const action = key.userKey!;
    // A pair is listed as param2, then param3, whatever the layout order: with 7 and 4, key 7
    // comes first.
    const ends = [action.param2, action.param3];
    const keys = isPair(action)
      ? boundTogether('normal', key).toSorted((a, b) => ends.indexOf(a.keyCode) - ends.indexOf(b.keyCode))
      : [key];
    return {
      type: typeOf(action),
      keys: keys.map(nameOfKey),
      effects: effectsOf(action)
        .map(({ usage, when }) => ({ name: nameOfUsage(usage), when }))
        .filter(({ name }) => name),
      mode: action.page === 'SOCD' ? socdModes.find(({ value }) => value === action.param1) : undefined,
    };
  }

  const device = holdDevice();
  const handledDeleteBindKey = (key: LayoutKey) => unbind(device, [key.value]);

  return { describe, handledDeleteBindKey };
}
