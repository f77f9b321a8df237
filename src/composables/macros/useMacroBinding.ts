/*
 * Holds the state of the dialog that binds a saved macro to a key or a mouse button, and writes
 * the binding. One of the two add handlers notes the target and opens the dialog; handleBindMacro
 * then checks macro and target, builds the action and sends it down the key or the button path.
 * The target outlives the dialog, so it stays until another one is picked.
 */
import { computed, ref, watch, type Ref } from 'vue';
import {
  applyChange,
  assignAction,
  changeKey,
  resetLayer,
  shownRowsOf,
  type KeyPosition,
  type Layer,
} from '@/composables/keys/keyBindings';
import { setMouseButton } from '@/composables/mouse/mouseButtons';
import type { UserKey } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import type { MacroItem } from './deviceMacros';

const REPEAT = 1;

/**
 * The value goes to the device action as param2, so the order of the options is free but their
 * numbers are not.
 */
const macroModeOptions = [
  { value: 0, text: 'macro_mask_select1' },
  { value: 2, text: 'macro_mask_select2' },
  { value: REPEAT, text: 'macro_mask_select3' },
] as const;

/** Lets a key or a mouse button play a saved macro. */
export function useMacroBinding(savedMacroList: Ref<MacroItem[]>) {
  const device = holdDevice();
  const { keyboardConfig, mouseConfig } = device;

  // --- Layers --------------------------------------------------------------------------------------------------
  const currentLayer = ref<Layer>('normal');
  const currentKeyList = computed(() => shownRowsOf(currentLayer.value));
  const handleChangeLayer = (layer: Layer) => void (currentLayer.value = layer);
  /** The knob keys keep what they do. */
  const handleResetLayer = (layer: Layer) => applyChange(device, () => resetLayer(device, layer, false));

  // --- The dialog ------------------------------------------------------------------------------------------------
  const macroModalVisible = ref(false);
  const bindMacro = ref<MacroItem>();
  const macroMode = ref(0);
  const repeatCount = ref(1);
  let position: KeyPosition | undefined;
  let buttonValue: number | undefined;
  // A renewed list brings new objects, so the choice is found again by id. If that macro is gone,
  // the choice becomes undefined and binding warns instead.
  watch(savedMacroList, (macros) => {
    bindMacro.value = macros.find(({ id }) => id === bindMacro.value?.id);
  });

  function handleAddMacro(key: KeyPosition) {
    position = key;
    macroModalVisible.value = true;
  }

  function handleAddMouseMacro(button?: number, macro?: MacroItem) {
    // Refuses 0 as well as undefined: buttons count from 1.
    if (!button) {
      $message.warning(t('key_string_message'));
      return;
    }
    buttonValue = button;
    if (macro) bindMacro.value = macro;
    macroModalVisible.value = true;
  }

  function bindKey(action: UserKey) {
    // Read once, so that a layer change before the callback runs cannot split the write over two
    // layers.
    const layer = currentLayer.value;
    return changeKey(device, layer, position!, (key) => assignAction(device, layer, [key], action));
  }

  // The default is taken at the call, so picking another button before the change runs does not
  // redirect it.
  const bindButton = (action: UserKey, bound = buttonValue!) =>
    applyChange(device, () => setMouseButton(device, bound, action));

  async function handleBindMacro() {
    const isMouse = mouseConfig !== undefined;
    if (!bindMacro.value) {
      $message.warning(t('macro_msg_select'));
      return;
    }
    if (isMouse ? !buttonValue : !position) {
      $message.warning(t('key_string_message'));
      return;
    }
    const { id, name } = bindMacro.value;
    // With id 3, mode REPEAT and a count of 5, this gives value 3, param1 3, param2 1 and param3
    // 5. In the other modes param3 is 0, whatever count was entered.
    const action: UserKey = {
      name,
      page: 'MACRO',
      value: id,
      param1: id,
      param2: macroMode.value,
      param3: macroMode.value === REPEAT ? repeatCount.value : 0,
    };
    // Closed at once: by the end of the write, the dialog may be open for another key.
    macroModalVisible.value = false;
    await (isMouse ? bindButton(action) : bindKey(action));
  }

  return {
    keyboardConfig,
    currentLayer,
    currentKeyList,
    handleChangeLayer,
    handleResetLayer,
    macroModalVisible,
    savedMacroList,
    bindMacro,
    macroMode,
    macroModeOptions,
    repeatCount,
    handleAddMacro,
    handleAddMouseMacro,
    handleBindMacro,
  };
}
