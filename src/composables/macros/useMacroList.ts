import { computed, ref } from 'vue';
import { isWithoutDevice } from '@/devices/inUse';
import { inTurn } from '@/store/changeQueue';
import { confirmWrite, keysOf } from '@/composables/keys/keyBindings';
import { ENTRY_SIZE, macroSizeOf } from '@/protocol/macroMemory';
import { sendReport } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { holdDevice, shownDevice } from '@/store/heldDevice';
import { profileSwitchBus } from '@/store/profileSwitchBus';
import { importJsonFile } from '@/shell/files';
import { plainCopy } from '@/utils/plainCopy';
import { waitMs } from '@/utils/timing';
import { delayOf, toMacroData, useDeviceMacros, type MacroItem, type MacroStep } from './deviceMacros';
import { readMacroFile, saveMacroFile } from './macroFile';
import type { MacroBudget } from './useMacroBudget';

const SAVED_STATE_TIME = 1000;

/** The device's macros: which one is selected, and all that happens to a macro as a whole. */
export function useMacroList({ checkMacroBudget, findFreeMacroId }: MacroBudget) {
  const { macroList, deviceMacros, hasUnsavedMacros, savedMacroList, nameMacroKeys } = useDeviceMacros();
  const { deviceId, record, keyboardConfig, mouseConfig } = holdDevice();
  /** Whether the model plays macros on its Fn layer too. */
  const hasFnLayer = Boolean(
    keyboardConfig?.customKeysConfig?.isShowFn && keyboardConfig.macroConfig?.isShowFn,
  );

  // --- Selection -----------------------------------------------------------------------------------------------
  const lastSelected = ref(macroList.value[0]);
  const selectedMacro = computed<MacroItem | undefined>(
    () => macroList.value.find(({ id }) => id === lastSelected.value?.id) ?? macroList.value[0],
  );
  const selectedActionIndex = ref<number>();

  function commitActionList() {
    selectedMacro.value?.actions.forEach((step, index, steps) => (step.delay = delayOf(step, index, steps)));
  }

  function selectMacro(macro?: MacroItem) {
    cancelRename();
    commitActionList();
    lastSelected.value = macro;
    selectedActionIndex.value = undefined;
  }

  // --- The device and the record ---------------------------------------------------------------------------------
  /** Keys or buttons that may play a macro. */
  const boundKeys = () =>
    mouseConfig
      ? (record.value.buttonList ?? mouseConfig.buttonList)
      : [...keysOf('normal'), ...(hasFnLayer ? keysOf('fn') : [])];
  const playedIds = () =>
    boundKeys().flatMap(({ userKey }) => (userKey?.page === 'MACRO' ? [userKey.value] : []));
  const applyMacroNamesToBindings = () => nameMacroKeys(boundKeys());

  /** The device forgets a macro without steps: none may go so while a key plays it. */
  function checkPlayed() {
    const played = playedIds();
    const emptied = macroList.value.find(({ id, actions }) => actions.length === 0 && played.includes(id));
    if (emptied) $message.warning(`${emptied.name}: ${t('macro_msg_del')}`);
    return !emptied;
  }
  const canSend = () => checkMacroBudget() && checkPlayed();

  /** A keyboard that was lost may come back in another of its own profiles. A mouse is told with each report. */
  async function isInProfile() {
    const { currentProfile, maxProfile = 0 } = record.value.deviceInfo;
    const mayBeInOther = isWithoutDevice() && !mouseConfig && maxProfile > 1 && currentProfile;
    return !mayBeInOther || (await sendReport('setProfile', deviceId, currentProfile));
  }

  /**
   * Writes all macros, those of the new profile where the device is just changing to one. The record takes them over
   * with the device, or in any case when they are to be kept.
   */
  async function sendMacroList(isKept: boolean): Promise<boolean> {
    await profileSwitchBus.ended();
    if (!canSend()) return false;
    commitActionList();
    const macros = toMacroData(macroList.value);
    return inTurn(async () => {
      const isSent = (await isInProfile()) && (await sendReport('setMacroData', deviceId, macros));
      if (isSent && shownDevice.value.deviceId === deviceId) deviceMacros.value = macros;
      if (isKept) record.value.macroDataList = macros;
      return isSent;
    });
  }

  /** Another profile has macros of its own, also under the same numbers. */
  async function isStillThere(macro: MacroItem) {
    await profileSwitchBus.ended();
    return macroList.value.includes(macro);
  }

  const isSavingMacro = ref(false);

  async function saveMacro() {
    if (isSavingMacro.value || !canSend()) return;
    isSavingMacro.value = true;
    if (await sendMacroList(false)) confirmWrite();
    await waitMs(SAVED_STATE_TIME);
    isSavingMacro.value = false;
  }

  // --- Adding and deleting -----------------------------------------------------------------------------------------
  function addMacro(extraBytes: number, name: (id: number) => string, actions: MacroStep[]) {
    const id = findFreeMacroId(extraBytes, playedIds());
    if (id === undefined) return undefined;
    macroList.value.push({ id, name: name(id), actions });
    return macroList.value.at(-1);
  }

  function createMacro() {
    // Room for a first step is part of it.
    const macro = addMacro(2 * ENTRY_SIZE, (id) => `M${id + 1}`, []);
    if (macro) selectMacro(macro);
  }

  function copyMacro() {
    if (!selectedMacro.value) return;
    const { name, actions } = selectedMacro.value;
    addMacro(macroSizeOf([{ actions }]), () => `${name}_copy`, plainCopy(actions));
  }

  /** Deletes the macro that its user was asked about: by the answer, another one may be selected. */
  async function deleteMacro(macro: MacroItem) {
    cancelRename();
    if (!(await isStillThere(macro))) return;
    if (playedIds().includes(macro.id)) {
      $message.warning(t('macro_msg_del'));
      return;
    }
    const place = macroList.value.indexOf(macro);
    // A double click answers twice.
    if (place < 0) return;
    macroList.value.splice(place, 1);
    selectMacro(macroList.value[0]);
    await sendMacroList(true);
  }

  // --- Files ---------------------------------------------------------------------------------------------------------
  function exportMacro() {
    if (selectedMacro.value) saveMacroFile(selectedMacro.value);
  }

  const importMacro = () =>
    importJsonFile(readMacroFile, async ({ name, actions }) => {
      const macro = addMacro(macroSizeOf([{ actions }]), () => name, actions);
      if (!macro) return;
      selectMacro(macro);
      await sendMacroList(true);
    });

  // --- Names ---------------------------------------------------------------------------------------------------------
  const editingMacroId = ref<number>();
  const editingMacroName = ref('');
  const isEditingMacro = (id: number) => editingMacroId.value === id;

  function renameMacro() {
    if (!selectedMacro.value) return;
    editingMacroId.value = selectedMacro.value.id;
    editingMacroName.value = selectedMacro.value.name;
  }

  function cancelRename() {
    editingMacroId.value = undefined;
    editingMacroName.value = '';
  }

  async function confirmRename() {
    const macro = macroList.value.find(({ id }) => isEditingMacro(id));
    const name = editingMacroName.value.trim();
    cancelRename();
    if (!macro || !name || !(await isStillThere(macro))) return;
    macro.name = name;
    // The name lives on the computer: it is kept even when the macros don't fit the device.
    const stored = record.value.macroDataList?.find(({ macroId }) => macroId === macro.id);
    if (stored) stored.name = name;
    applyMacroNamesToBindings();
    await sendMacroList(true);
  }

  async function handleBlurRename() {
    const name = editingMacroName.value.trim();
    if (name === macroList.value.find(({ id }) => isEditingMacro(id))?.name) cancelRename();
    else await confirmRename();
  }

  async function handleRenameKeydown(event: KeyboardEvent) {
    if (event.isComposing) return;
    if (event.key === 'Escape') cancelRename();
    if (event.key === 'Enter') await confirmRename();
  }

  return {
    macroList,
    selectedMacro,
    selectedActionIndex,
    selectMacro,
    hasUnsavedMacros,
    isSavingMacro,
    saveMacro,
    savedMacroList,
    hasFnLayer,
    applyMacroNamesToBindings,
    createMacro,
    copyMacro,
    deleteMacro,
    exportMacro,
    importMacro,
    editingMacroId,
    editingMacroName,
    isEditingMacro,
    renameMacro,
    cancelRename,
    handleBlurRename,
    handleRenameKeydown,
  };
}
