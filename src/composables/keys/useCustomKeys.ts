/*
 * Holds the state for remapping: the shown layer, the open picker tab and one selection, which is
 * either a grid position or a knob slot. A clicked character goes to `changeKey` for the grid or
 * to `changeWheelKey` for the knob, and resets take the same two ways. All changes go to the
 * device held at setup. Changing the layer drops the selection, because a position means another
 * key's action there.
 */
import { computed, ref, watch } from 'vue';
import { useProtocol } from '@/composables/useProtocol';
import type { UserKey } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { holdDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import {
  applyChange,
  assignAction,
  changeKey,
  resetKey,
  resetLayer,
  shownRowsOf,
  writeLayer,
  type Layer,
} from './keyBindings';
import { isKeyChanged, isWheelKeyChanged } from './isKeyChanged';
import type { CharacterTab } from './useCharacters';
import { useKeySelection } from './useKeySelection';

/** Changes what the keys and the knob do. */
export function useCustomKeys() {
  const device = holdDevice();
  const { keyboardConfig, record } = device;
  const settings = keyboardConfig?.customKeysConfig ?? {};
  const protocol = useProtocol();
  const { wheelKeys } = protocol;

  const currentLayer = ref<Layer>('normal');
  const currentKeyList = computed(() => shownRowsOf(currentLayer.value));

  /** The functions that the device's own Fn layer uses, and those that the model adds. */
  const filterFuncList = computed(() => {
    if (currentLayer.value === 'normal' && !settings.isShowNormalFuncKeys) return [];
    const { frameVersion } = record.value.deviceInfo;
    // With ids [3, 5] from the model and [5, 0] from the protocol, functions 3 and 5 are offered
    // once each; 0 is filtered out below even when it is listed.
    const offered = new Set([...(settings.fnFuncIds ?? []), ...protocol.defaultFnFuncIds.value]);
    const functions = frameVersion === 1 ? protocol.funcV2List : protocol.funcList;
    return functions.value.filter(({ value }) => value !== 0 && offered.has(value));
  });

  /** The open tab of the character picker. */
  const characterTab = ref<CharacterTab>('basic');

  // --- Selection: one key of the grid, or one of the knob ----------------------------------------------------
  const selection = useKeySelection(() => currentKeyList.value);
  const { selectedKeys, clearSelection } = selection;
  /** The slot of the selected knob key. */
  const selectedWheelKey = ref<number>();

  // Runs in the same step as the selection: picking a grid key drops the knob key at once, so no
  // reader sees both. An emptied selection changes nothing here, which lets `selectWheelKey` clear
  // first and then set its slot.
  watch(
    selectedKeys,
    ({ length }) => {
      if (length > 0) selectedWheelKey.value = undefined;
    },
    { flush: 'sync' },
  );

  function selectWheelKey(slot?: number) {
    clearSelection();
    selectedWheelKey.value = slot;
  }

  /** The selected key as it is now, whichever kind it is. */
  const selectedKey = computed(() => {
    // The grid goes first; the knob slot counts only when no position is selected.
    const [position] = selectedKeys.value;
    if (position) return currentKeyList.value[position.row]?.[position.col];
    return wheelKeys.value.find(({ value }) => value === selectedWheelKey.value);
  });

  /** Whether there is anything to reset. */
  const isSelectedChanged = computed(() => {
    const key = selectedKey.value;
    if (!key) return false;
    // Only a grid key has the `keyCode` property, so its presence picks the right comparison.
    return 'keyCode' in key ? isKeyChanged(key, currentLayer.value) : isWheelKeyChanged(key);
  });

  // --- Assigning -----------------------------------------------------------------------------------------------
  async function updateKeyboardKey(row: number, col: number, character: UserKey) {
    // Read once, before anything is awaited, so that the change stays on the layer it was made for
    // even if the user switches meanwhile.
    const layer = currentLayer.value;
    if (!keyboardConfig?.keyList.length) return;
    await changeKey(device, layer, { row, col }, (key) => assignAction(device, layer, [key], character));
  }

  /** The knob keys are part of the normal layer, whichever layer is shown. */
  async function changeWheelKey(slot: number, action?: UserKey) {
    await applyChange(device, async () => {
      // Looked up in the record when the change runs. An unknown slot returns false and nothing is
      // written.
      const key = record.value.wheelKeys?.find(({ value }) => value === slot);
      if (!key) return false;
      // Without an action the key loses its override, which is how `handleResetSelected` resets
      // it.
      if (action) key.userKey = plainCopy(action);
      else delete key.userKey;
      return writeLayer(device, 'normal');
    });
  }

  async function handleClickChar(character: UserKey) {
    const [position] = selectedKeys.value;
    if (position) await updateKeyboardKey(position.row, position.col, character);
    else if (selectedWheelKey.value !== undefined) await changeWheelKey(selectedWheelKey.value, character);
    else $message.warning(t('key_string_message'));
  }

  // --- Layers and resets -----------------------------------------------------------------------------------------
  function handleChangeLayer(layer: Layer) {
    // Has to come before the check of the tab: `filterFuncList` depends on the layer, and the old
    // one would decide whether the functions stay open.
    currentLayer.value = layer;
    // The knob is hidden on the Fn layer.
    selectWheelKey(undefined);
    if (characterTab.value === 'func' && filterFuncList.value.length === 0) characterTab.value = 'basic';
  }

  async function handleResetLayer(layer: Layer) {
    // The selection stays when the reset didn't succeed.
    if (await applyChange(device, () => resetLayer(device, layer, true))) clearSelection();
  }

  async function handleResetSelected() {
    const layer = currentLayer.value;
    const [position] = selectedKeys.value;
    if (position) await changeKey(device, layer, position, (key) => resetKey(device, layer, key));
    else if (selectedWheelKey.value !== undefined) await changeWheelKey(selectedWheelKey.value);
  }

  return {
    keyboardConfig,
    currentLayer,
    currentKeyList,
    selection,
    wheelKeys,
    selectedWheelKey,
    selectWheelKey,
    characterTab,
    basicList: protocol.basicList,
    extendList: protocol.extendList,
    specialList: protocol.specialList,
    filterFuncList,
    isShowChars: protocol.isShowChars,
    selectedKey,
    isSelectedChanged,
    updateKeyboardKey,
    handleClickChar,
    changeWheelKey,
    handleChangeLayer,
    handleResetLayer,
    handleResetSelected,
  };
}
