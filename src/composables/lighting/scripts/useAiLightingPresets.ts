/*
 * Keeps one list of light scripts, the built-in ones first and then those read from the browser's
 * store, together with the selection. List, selection and first load live at module level, so all
 * callers share them, while the state of the import dialog belongs to each call. Pasted code is
 * evaluated in a sandbox, checked by readPreset and stored. Imports and removals change the store
 * first and then load the list from it again, so the list never runs ahead of what is kept.
 */
import { get, update } from 'idb-keyval';
import { computed, ref, shallowRef } from 'vue';
import { t } from '@/i18n';
import { getAssetUrl } from '@/utils/assets';
import { isRecord } from '@/utils/isRecord';
import { rainbowFireworks } from './builtIn/rainbowFireworks';
import { rainbowGradient } from './builtIn/rainbowGradient';
import { waveHeart } from './builtIn/waveHeart';
import { readPreset, type AiLightingPreset } from './preset';
import { AnswerRefused, openScriptSandbox } from './scriptSandbox';

const STORE_KEY = 'ai_lighting_imported_list';

const builtIn = [rainbowGradient, rainbowFireworks, waveHeart];
/**
 * The definitions hold text keys as names. Translated copies are made, so that the definitions
 * keep their keys.
 */
const builtInList = computed(() =>
  builtIn.map((preset): AiLightingPreset => ({
    ...preset,
    name: t(preset.name),
    description: t(preset.description),
    params: preset.params.map((parameter) => ({ ...parameter, name: t(parameter.name) })),
  })),
);

/**
 * Shallow, so only replacing the whole array updates the list; pushing into it would go unnoticed.
 */
const imported = shallowRef<AiLightingPreset[]>([]);
const presetList = computed(() => [...builtInList.value, ...imported.value]);
const selectedPresetId = ref(rainbowGradient.id);
/**
 * An id that is no longer in the list gives the first preset. The built-in ones lead the list, so
 * there is always one. This also bridges the moment in deletePreset between the reload and the
 * reset of the id.
 */
const selectedPreset = computed(
  () => presetList.value.find(({ id }) => id === selectedPresetId.value) ?? presetList.value[0]!,
);

/** Entries that can't be read stay in the store, for a version of the program that can. */
async function loadAiLightingPresets() {
  const stored = (await get<unknown[]>(STORE_KEY)) ?? [];
  imported.value = stored.flatMap((entry) => readPreset(entry).preset ?? []);
}

/**
 * Shared by all callers, so the store is read for the first of them only. Its errors are caught
 * where it is set, so awaiting it never throws.
 */
let firstLoad: Promise<void> | undefined;

export const isBuiltinAiLightingPreset = (id: string) => builtIn.some((preset) => preset.id === id);

/** Evaluates pasted code where it can do no harm. */
async function evaluatePreset(code: string) {
  const sandbox = openScriptSandbox();
  try {
    // Without `await` here, the sandbox would be closed before it has answered.
    return await sandbox.call('read', code);
  } finally {
    sandbox.close();
  }
}

/** The light scripts of this computer: those of the program, and those that the user pasted. */
export function useAiLightingPresets() {
  // Without them, the program's own are still there; the next import or removal tells what is wrong.
  firstLoad ??= loadAiLightingPresets().catch((error: unknown) =>
    console.error("The imported light scripts can't be read", error),
  );

  function selectPreset(id: string) {
    if (presetList.value.some((preset) => preset.id === id)) selectedPresetId.value = id;
  }

  async function deletePreset(id: string) {
    try {
      // Reads and writes in one transaction, so a simultaneous change isn't lost. Entries that
      // aren't records have no id to compare and are kept.
      await update<unknown[]>(STORE_KEY, (stored = []) =>
        stored.filter((entry) => !isRecord(entry) || entry.id !== id),
      );
      await loadAiLightingPresets();
      if (selectedPresetId.value === id) selectedPresetId.value = rainbowGradient.id;
    } catch (error) {
      console.error(`The light script "${id}" can't be removed`, error);
      $message.error(t('error'));
    }
  }

  const showImportModal = ref(false);
  const importCode = ref('');
  const importing = ref(false);

  /** Stores a pasted preset and selects it; what is wrong with it is given as a text for the user. */
  async function importPreset(code: string) {
    // Before the stored presets are in the list, a second copy of one of them would pass the check
    // for duplicates.
    await firstLoad;
    const entry = await evaluatePreset(code);
    const { preset, isTooLarge } = readPreset(entry);
    if (isTooLarge) return t('light_script_too_large');
    if (!preset) return t('ai_lighting_import_invalid');
    if (presetList.value.some(({ id }) => id === preset.id)) return t('ai_lighting_import_duplicate');
    // The entry is stored as it was evaluated, not as readPreset understood it; each load reads it
    // anew.
    await update<unknown[]>(STORE_KEY, (stored = []) => [...stored, entry]);
    // The reload has to come first, since selectPreset ignores an id that isn't in the list.
    await loadAiLightingPresets();
    selectPreset(preset.id);
    return undefined;
  }

  async function handleImportPreset(code: string) {
    importing.value = true;
    try {
      // A returned text is a fault in the preset, a thrown error one in evaluating or storing it.
      // Both leave the dialog and its code as they are.
      const fault = await importPreset(code);
      if (fault) return void $message.error(fault);
      $message.success(t('ai_lighting_import_success'));
      showImportModal.value = false;
      importCode.value = '';
    } catch (error) {
      console.warn("The pasted light script can't be imported", error);
      $message.error(
        t(error instanceof AnswerRefused ? 'light_script_too_large' : 'ai_lighting_import_failed'),
      );
    } finally {
      importing.value = false;
    }
  }

  return {
    presetList,
    selectedPresetId,
    selectedPreset,
    selectPreset,
    deletePreset,
    showImportModal,
    importCode,
    importing,
    importGuideUrl: getAssetUrl('markdown/AI_LIGHTING_GUIDE.md'),
    importPromptText: computed(() => t('ai_lighting_prompt')),
    handleImportPreset,
  };
}
