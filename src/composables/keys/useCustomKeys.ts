import { computed, ref, useTemplateRef, watch } from 'vue';
import { useProtocol } from '@/composables/useProtocol';
import type { UserKey, WheelKey } from '@/records/deviceRecord';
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

/** Changes what the keys and the knob do. The view names its refs `wheelPanel` and `picker`. */
export function useCustomKeys() {
  const device = holdDevice();
  const { keyboardConfig, record } = device;
  const settings = keyboardConfig?.customKeysConfig ?? {};
  const protocol = useProtocol();
  const { wheelKeys } = protocol;

  const wheelPanel = useTemplateRef<{ clearSelection: () => void }>('wheelPanel');
  const picker = useTemplateRef<{ activeTab: CharacterTab }>('picker');

  const currentLayer = ref<Layer>('normal');
  const currentKeyList = computed(() => shownRowsOf(currentLayer.value));

  /** The functions that the device's own Fn layer uses, and those that the model adds. */
  const filterFuncList = computed(() => {
    if (currentLayer.value === 'normal' && !settings.isShowNormalFuncKeys) return [];
    const { frameVersion } = record.value.deviceInfo;
    const offered = new Set([...(settings.fnFuncIds ?? []), ...protocol.defaultFnFuncIds.value]);
    const functions = frameVersion === 1 ? protocol.funcV2List : protocol.funcList;
    return functions.value.filter(({ value }) => value !== 0 && offered.has(value));
  });

  // --- Selection: one key of the grid, or one of the knob ----------------------------------------------------
  const selection = useKeySelection(() => currentKeyList.value);
  const { selectedKeys, clearSelection } = selection;
  const selectedWheelKeys = ref<WheelKey[]>([]);

  watch(selectedKeys, ({ length }) => {
    if (length > 0 && selectedWheelKeys.value.length > 0) wheelPanel.value?.clearSelection();
  });

  function handleWheelKeysSelected(keys: WheelKey[]) {
    selectedWheelKeys.value = keys;
    if (keys.length > 0) clearSelection();
  }

  const wheelIndexOf = ({ value }: WheelKey) => wheelKeys.value.findIndex((key) => key.value === value);

  /** The selected key as it is now, whichever kind it is. */
  const selectedKey = computed(() => {
    const [position] = selectedKeys.value;
    if (position) return currentKeyList.value[position.row]?.[position.col];
    const [knobKey] = selectedWheelKeys.value;
    return knobKey && wheelKeys.value[wheelIndexOf(knobKey)];
  });

  /** Whether there is anything to reset. */
  const isSelectedChanged = computed(() => {
    const key = selectedKey.value;
    if (!key) return false;
    return 'keyCode' in key ? isKeyChanged(key, currentLayer.value) : isWheelKeyChanged(key);
  });

  // --- Assigning -----------------------------------------------------------------------------------------------
  async function updateKeyboardKey(row: number, col: number, character: UserKey) {
    const layer = currentLayer.value;
    if (!keyboardConfig?.keyList.length) return;
    await changeKey(device, layer, { row, col }, (key) => assignAction(device, layer, [key], character));
  }

  /** The knob keys are part of the normal layer, whichever layer is shown. */
  async function changeWheelKey(index: number, action?: UserKey) {
    await applyChange(device, async () => {
      const key = record.value.wheelKeys?.[index];
      if (!key) return false;
      if (action) key.userKey = plainCopy(action);
      else delete key.userKey;
      return writeLayer(device, 'normal');
    });
  }
  const handleUpdateWheelKey = (index: number, character: UserKey) => changeWheelKey(index, character);
  const handleResetWheelKey = (index: number) => changeWheelKey(index);

  async function handleClickChar(character: UserKey) {
    if (!selectedKey.value) {
      $message.warning(t('key_string_message'));
      return;
    }
    await Promise.all([
      ...selectedKeys.value.map(({ row, col }) => updateKeyboardKey(row, col, character)),
      ...selectedWheelKeys.value.map((key) => changeWheelKey(wheelIndexOf(key), character)),
    ]);
  }

  // --- Layers and resets -----------------------------------------------------------------------------------------
  function handleChangeLayer(layer: Layer) {
    currentLayer.value = layer;
    clearSelection();
    if (layer === 'normal' && !settings.isShowNormalFuncKeys && picker.value?.activeTab === 'func') {
      picker.value.activeTab = 'basic';
    }
  }

  const getLayerMenuOptions = (layer: Layer) => [{ key: `reset-${layer}`, label: t('reset') }];

  async function handleResetLayer(layer: Layer) {
    if (await applyChange(device, () => resetLayer(device, layer, true))) clearSelection();
  }

  function handleLayerMenuSelect(item: string) {
    if (item === 'reset-normal') void handleResetLayer('normal');
    if (item === 'reset-fn') void handleResetLayer('fn');
  }

  async function handleResetSelected() {
    const layer = currentLayer.value;
    const [position] = selectedKeys.value;
    const [knobKey] = selectedWheelKeys.value;
    if (knobKey) await handleResetWheelKey(wheelIndexOf(knobKey));
    if (position) await changeKey(device, layer, position, (key) => resetKey(device, layer, key));
  }

  return {
    keyboardConfig,
    currentLayer,
    currentKeyList,
    selection,
    wheelKeys,
    basicList: protocol.basicList,
    extendList: protocol.extendList,
    specialList: protocol.specialList,
    filterFuncList,
    isShowChars: protocol.isShowChars,
    selectedKey,
    isSelectedChanged,
    updateKeyboardKey,
    handleWheelKeysSelected,
    handleClickChar,
    handleUpdateWheelKey,
    handleResetWheelKey,
    handleChangeLayer,
    getLayerMenuOptions,
    handleLayerMenuSelect,
    handleResetLayer,
    handleResetSelected,
  };
}
