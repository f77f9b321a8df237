/*
 * Collects the inputs for rapid fire and for a key with modifiers and passes the finished action
 * to `choose`; nothing is sent from here.
 */
import { ref } from 'vue';
import {
  buildComboChar,
  comboKeyChars,
  comboModifierChars,
  mouseFireChar,
} from '@/protocol/mouse/characters';
import type { UserKey } from '@/records/deviceRecord';
import { t } from '@/i18n';

/** Actions that are put together by hand: rapid fire, and a key with modifiers. */
export function useSpecialActions(choose: (action: UserKey) => void) {
  const fireInterval = ref<number | null>(3);
  const fireCount = ref<number | null>(1);
  // Emptied fields count as 1 click and an interval of 2. A count of 0 isn't replaced.
  const chooseFire = () =>
    choose({ ...mouseFireChar, value: fireCount.value ?? 1, param3: fireInterval.value ?? 2 });

  const modifierMask = ref(0);
  const comboKey = ref<number | null>(null);
  // Flips one bit: from 1, toggling 2 gives 3, and toggling 1 then leaves 2. Without a bit nothing
  // changes.
  const toggleModifier = (bit = 0) => void (modifierMask.value ^= bit);
  function chooseCombo() {
    // Modifiers alone or a key alone are enough; only neither of them is refused.
    if (!modifierMask.value && !comboKey.value) $message.warning(t('mouse_combo_empty'));
    else choose(buildComboChar(modifierMask.value, comboKey.value ?? 0));
  }

  return {
    fireInterval,
    fireCount,
    chooseFire,
    modifiers: comboModifierChars,
    modifierMask,
    toggleModifier,
    comboKey,
    comboKeys: comboKeyChars.map(({ name, value }) => ({ label: name, value })),
    chooseCombo,
  };
}
