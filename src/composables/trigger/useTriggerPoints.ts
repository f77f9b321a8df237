/*
 * Turns stage choices into trigger records for the selected keys, and reads the last selected
 * key's record back as what the controls show. Each handler hands save the one field it changes;
 * save fills in the others from shown, frees bindings that can't stay and then changes the table,
 * from which shown is computed anew.
 */
import { computed, watch } from 'vue';
import { freeKeys, keysAt } from '@/composables/keys/keyBindings';
import { useKeySelection } from '@/composables/keys/useKeySelection';
import { TWO_STAGE } from '@/composables/keys/travelRecords';
import { useKeyTable } from '@/composables/keys/useKeyTable';
import { useProtocol } from '@/composables/useProtocol';
import { KEY_SLOTS, type TriggerRecord } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { holdDevice } from '@/store/heldDevice';

export type TriggerStage = 'T1' | 'T2';

/**
 * Anything but 2 reads as T1, also the 0 of a key that was never set; saving such a key therefore
 * writes 1.
 */
const stageOf = (point?: number): TriggerStage => (point === 2 ? 'T2' : 'T1');
const pointOf = (stage: TriggerStage) => (stage === 'T2' ? 2 : 1);

/** The stages at which keys with two-stage switches trigger and release. */
export function useTriggerPoints() {
  const device = holdDevice();
  const { deviceId, record, keyboardConfig } = device;
  const disabledKeyIds = keyboardConfig?.triggerConfig?.disabledKeyIds ?? [];
  const { keyList } = useProtocol();

  // One object stands for all missing rows, so a change has to replace a row and not write into
  // it.
  const unset: TriggerRecord = { isFastTrigger: false, triggerPoint: 0, releasePoint: 0, axisType: 0 };
  const tableRow = (slot: number) => record.value.triggerData?.[slot] ?? unset;
  const triggers = useKeyTable<TriggerRecord>(
    // A key that was never set may have no record, and the table end before it.
    () => record.value.triggerData && Array.from({ length: KEY_SLOTS }, (_, slot) => tableRow(slot)),
    async (table) => sendReport('setTriggerConfig', deviceId, table),
  );
  // Asks at once if the table is missing, and again if it goes missing later; its arrival turns
  // the condition false and asks nothing.
  watch(
    () => record.value.triggerData === undefined,
    (isMissing) => isMissing && void sendReport('getTriggerConfig', deviceId),
    { immediate: true },
  );

  // Copies the keys to add the flag, so the keys of the protocol's list keep their own.
  const shownKeyList = computed(() =>
    keyList.value.map((row) =>
      row.map((key) => ({ ...key, disabled: key.disabled || disabledKeyIds.includes(key.value) })),
    ),
  );
  const selection = useKeySelection(() => shownKeyList.value);
  // Both lists have the same rows and columns, so a position chosen in the copies finds the
  // original key here.
  const selectedKeys = computed(() => keysAt(keyList.value, selection.selectedKeys.value));

  /** The controls show the key that was selected last. */
  const shown = computed(() => {
    // With nothing selected the index is -1, which finds no record, and the defaults below apply.
    const { isFastTrigger, triggerPoint, releasePoint, axisType }: Partial<TriggerRecord> =
      triggers.records.value[selectedKeys.value.at(-1)?.value ?? -1] ?? {};
    const triggerStage = stageOf(triggerPoint);
    // Without fast trigger the stored release is ignored: trigger 2 with release 1 shows T2 for
    // both. Axis types other than TWO_STAGE show as 0, and a save writes that 0.
    return {
      isFastTrigger: isFastTrigger ?? false,
      triggerStage,
      releaseStage: isFastTrigger ? stageOf(releasePoint) : triggerStage,
      axisType: axisType === TWO_STAGE ? TWO_STAGE : 0,
    };
  });

  /** All selected keys get what the controls show. */
  async function save(changes: Partial<typeof shown.value>) {
    // Taken before the wait below, so a selection that changes meanwhile doesn't redirect the
    // save.
    const keys = selectedKeys.value;
    const { isFastTrigger, triggerStage, releaseStage, axisType } = { ...shown.value, ...changes };
    // Two-stage switches do neither, whatever another program has bound to them.
    const freed = keys.filter(
      ({ value }) => axisType === TWO_STAGE || triggers.records.value[value]?.axisType === TWO_STAGE,
    );
    // Bindings go first; if they can't be freed, the table stays as it was.
    if (!(await freeKeys(device, freed, ['RS', 'DKS']))) return;
    triggers.changeKeys(keys, () => ({
      isFastTrigger,
      triggerPoint: pointOf(triggerStage),
      releasePoint: pointOf(isFastTrigger ? releaseStage : triggerStage),
      axisType,
    }));
  }

  return {
    keyList: shownKeyList,
    selection,
    triggerTable: triggers.records,
    shown,
    isTriggerSettingsDisabled: computed(
      () => selectedKeys.value.length === 0 || shown.value.axisType !== TWO_STAGE,
    ),
    handleChangeTriggerStage: (triggerStage: TriggerStage) => save({ triggerStage }),
    handleToggleFastTrigger: (isFastTrigger: boolean) => save({ isFastTrigger }),
    handleChangeReleaseStage: (releaseStage: TriggerStage) => save({ releaseStage }),
    handleChangeAxisType: async (axisType: number) => {
      if (axisType !== shown.value.axisType) await save({ axisType });
    },
  };
}

export type TriggerPage = ReturnType<typeof useTriggerPoints>;
