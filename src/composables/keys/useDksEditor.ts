/*
 * Edits a dynamic keystroke, whose settings live in two places: the key's action holds only an
 * index, and the record at that index in the device's table holds usages, states and points.
 * `load` fills the form from the record, `action` builds the key's part and `writeTables` stores
 * the record. The common editor calls `writeTables` before it gives the key its action, so a key
 * never gets an index whose record failed to be written.
 */
import { computed, ref } from 'vue';
import { DKS_SLOTS, type DksRecord, type LayoutKey } from '@/records/deviceRecord';
import { holdDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { boundDksSlots } from './keyBindings';
import { holdFrom, initialPoints, movePoint, type StrokePoints } from './keystrokePoints';
import { actuationLimits } from './travelRecords';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';
import { useCharacterSlots } from './useCharacterSlots';
import { writeOrUndo } from './writeOrUndo';

const noStates = () => Array.from({ length: 4 }, () => [0, 0, 0, 0]);

/** Dynamic keystroke: up to four actions that act at four points of one stroke. */
export function useDksEditor(props: EditorProps, emit: EditorEvents) {
  const device = holdDevice();
  const { deviceId, record, keyboardConfig } = device;

  const actions = ref([0, 0, 0, 0]);
  const dksStates = ref(noStates());
  const points = ref<StrokePoints>(initialPoints);
  const maxTriggerTrip = actuationLimits().max;

  const stored = () => record.value.magneticAxisDKS ?? [];

  /** An empty place, else one that was left behind by a key which does something else by now. */
  function freeIndex() {
    const bound = boundDksSlots(device);
    // If no key uses places 1 and 2 but a record is left at 1, then 2 is taken; if both have
    // records, 1 is taken and its record replaced. With all places bound the result is undefined,
    // so nothing can be saved.
    const places = Array.from({ length: DKS_SLOTS }, (_, slot) => slot).filter(
      (slot) => !bound.includes(slot),
    );
    return places.find((slot) => !stored().some(({ index }) => index === slot)) ?? places[0];
  }

  const boundIndex = (key?: LayoutKey) => (key?.userKey?.page === 'DKS' ? key.userKey.value : undefined);
  /** The place in the keyboard's table; none while all of them are in use. */
  const indexFor = (key?: LayoutKey) => boundIndex(key) ?? freeIndex();

  const editor = useAdvancedEditor(props, emit, {
    load([key]) {
      const bound = boundIndex(key);
      const slot = stored().find(({ index }) => index === bound);
      // A key that is not yet a DKS starts with its own usage: keyCode 4 gives [4, 0, 0, 0]. A
      // bound key whose record is missing starts empty.
      actions.value = slot
        ? [slot.action1, slot.action2, slot.action3, slot.action4]
        : [bound === undefined ? (key?.keyCode ?? 0) : 0, 0, 0, 0];
      // Copied, since `changeStates` edits these rows and must not reach the device's record
      // before saving.
      dksStates.value = slot
        ? plainCopy([slot.action1States, slot.action2States, slot.action3States, slot.action4States])
        : noStates();
      const { makeValue1, makeValue2, breakValue1, breakValue2 } = slot ?? initialPoints;
      points.value = { makeValue1, makeValue2, breakValue1, breakValue2 };
    },
    state: () => [actions.value, dksStates.value, points.value],
    // Without a tap or a hold the key would do nothing any more.
    action([key]) {
      const value = indexFor(key);
      // Usage and state must belong to the same action: a usage in the first and a state only in
      // the second don't count.
      const isDone = actions.value.some((usage, action) => usage && dksStates.value[action]?.some(Boolean));
      return value !== undefined && isDone ? { name: 'DKS', page: 'DKS', value } : undefined;
    },
    writeTables([key]) {
      // Must come out as the index that `action` gave, as the key finds its record by it.
      const index = indexFor(key);
      const [action1 = 0, action2 = 0, action3 = 0, action4 = 0] = actions.value;
      const [action1States, action2States, action3States, action4States] = dksStates.value;
      const slot = {
        index,
        ...points.value,
        action1,
        action2,
        action3,
        action4,
        action1States,
        action2States,
        action3States,
        action4States,
      } as DksRecord;
      const before = plainCopy(stored());
      // Drops the old record of this index, so the table gets one record for it.
      const others = before.filter((each) => each.index !== index);
      // A keystroke that is being changed must not stay half of each.
      return writeOrUndo(
        deviceId,
        [['setMagneticAxisDKSData', plainCopy([...others, slot])]],
        [['setMagneticAxisDKSData', before]],
      );
    },
  });

  const dksInfo = useCharacterSlots(actions, {
    labels: ['macro_tables_1', 'macro_tables_1', 'macro_tables_1', 'macro_tables_1'],
    followsDrops: true,
  });

  return {
    editor,
    dksInfo,
    dksStates,
    points,
    maxTriggerTrip,
    isFull: computed(() => indexFor(editor.keys.value[0]) === undefined),
    /** Two-stage switches have their points elsewhere. */
    hasTriggerPage: keyboardConfig?.routesName.includes('trigger') ?? false,
    /** In millimetres. */
    updateSliderValue(name: keyof StrokePoints, depth: number) {
      // Rounding removes floating-point remains: 1.1 * 10 is 11.000000000000002 and becomes 11.
      const tenths = (millimetres: number) => Math.round(millimetres * 10);
      points.value = movePoint(points.value, name, tenths(depth), tenths(maxTriggerTrip));
    },
    resetPoints: () => (points.value = initialPoints),
    changeStates(action: number, start: number, length: number) {
      dksStates.value[action] = holdFrom(dksStates.value[action]!, start, length);
    },
  };
}

export type DksForm = ReturnType<typeof useDksEditor>;
