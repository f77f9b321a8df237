/*
 * Assigns actions to the buttons of the mouse that is held when the composable is called. The
 * selection is kept as a button value and looked up in the current list, so it survives the list
 * being rebuilt after a write. Assigning and resetting both go through `applyChange`, and
 * assigning fills in missing parameters first.
 */
import { computed, ref } from 'vue';
import { applyChange } from '@/composables/keys/keyBindings';
import type { MouseButton, UserKey } from '@/records/deviceRecord';
import { basicChars, consumerChars, extendChars, mouseChars, MouseType } from '@/protocol/mouse/characters';
import { FACTORY_RESET_TYPE } from '@/protocol/mouse/commands';
import { sendStep } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import { confirm } from '@/shell/confirm';
import { mouseButtonsOf, setMouseButton } from './mouseButtons';

const basicList = [...mouseChars, ...consumerChars];
const keyboardList = [...basicChars, ...extendChars];

/** Fills in what an action needs to do anything. */
function completeAction(action: UserKey): UserKey {
  // For rapid fire a count of 0 is kept, as it means firing while held, but an interval of 0
  // becomes 2. A cursor action takes 10 only if `param3` is missing, so its 0 stays.
  if (action.page !== 'MOUSE') return action;
  if (action.param1 === MouseType.FIRE)
    return { ...action, value: action.value ?? 1, param3: action.param3 || 2 };
  if (action.param1 === MouseType.CURSOR) return { ...action, param3: action.param3 ?? 10 };
  return action;
}

/** Changes what the buttons of the current mouse do. */
export function useMouseKeys() {
  const device = holdDevice();
  const { deviceId, mouseConfig } = device;
  const buttonList = computed(() => mouseButtonsOf(device));

  const selectedButtonValue = ref<number>();
  const selectedButton = computed(() =>
    buttonList.value.find(({ value }) => value === selectedButtonValue.value),
  );
  function handleSelectButton({ value }: MouseButton) {
    selectedButtonValue.value = value === selectedButtonValue.value ? undefined : value;
  }

  async function assignKey(action: UserKey) {
    // Read once, so that the action goes to this button even if the selection changes while the
    // write waits.
    const button = selectedButtonValue.value;
    if (button === undefined) $message.warning(t('key_string_message'));
    else await applyChange(device, () => setMouseButton(device, button, completeAction(action)));
  }

  async function resetKeys() {
    if (!(await confirm(t('mouse_reset_confirm'), { title: t('reset'), isAboutProfile: true }))) return;
    // The reset counts only if the buttons could be read back too; a refused reset skips the
    // reading.
    const isReset = await applyChange(
      device,
      async () =>
        (await sendStep('factoryReset', deviceId, FACTORY_RESET_TYPE.KEY_RESET)) &&
        (await sendStep('getKeyData', deviceId)) !== null,
    );
    // After a failure the selection stays, and the user can go on with the same button.
    if (isReset) selectedButtonValue.value = undefined;
  }

  return {
    mouseConfig,
    buttonList,
    basicList,
    keyboardList,
    selectedButtonValue,
    selectedButton,
    handleSelectButton,
    assignKey,
    resetKeys,
  };
}
