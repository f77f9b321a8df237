import { computed, ref } from 'vue';
import { DKS_SLOTS, type DksRecord } from '@/records/deviceRecord';
import { sendStep } from '@/protocol/sendReport';
import { holdDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { boundDksSlots } from './keyBindings';
import { holdFrom, initialPoints, movePoint, type StrokePoints } from './keystrokePoints';
import { actuationLimits } from './travelRecords';
import { useAdvancedEditor, type EditorEvents, type EditorProps } from './useAdvancedEditor';
import { useCharacterSlots } from './useCharacterSlots';

const noStates = () => Array.from({ length: 4 }, () => [0, 0, 0, 0]);

/** Dynamic keystroke: up to four actions that act at four points of one stroke. */
export function useDksEditor(props: EditorProps, emit: EditorEvents) {
  const device = holdDevice();
  const { deviceId, record, keyboardConfig } = device;

  /** The place in the keyboard's table; none while all of them are in use. */
  const index = ref<number>();
  const actions = ref([0, 0, 0, 0]);
  const dksStates = ref(noStates());
  const points = ref<StrokePoints>(initialPoints);
  const maxTriggerTrip = actuationLimits().max;

  /** An empty place, else one that was left behind by a key which does something else by now. */
  function freeIndex(used: DksRecord[]) {
    const places = Array.from({ length: DKS_SLOTS }, (_, slot) => slot);
    const bound = boundDksSlots(device);
    return (
      places.find((slot) => !used.some((each) => each.index === slot)) ??
      places.find((slot) => !bound.includes(slot))
    );
  }

  const editor = useAdvancedEditor(props, emit, {
    load([key]) {
      const used = record.value.magneticAxisDKS ?? [];
      const bound = key?.userKey?.page === 'DKS' ? key.userKey.value : undefined;
      const stored = used.find((each) => each.index === bound);
      index.value = bound ?? freeIndex(used);
      actions.value = stored
        ? [stored.action1, stored.action2, stored.action3, stored.action4]
        : [bound === undefined ? (key?.keyCode ?? 0) : 0, 0, 0, 0];
      dksStates.value = stored
        ? plainCopy([stored.action1States, stored.action2States, stored.action3States, stored.action4States])
        : noStates();
      const { makeValue1, makeValue2, breakValue1, breakValue2 } = stored ?? initialPoints;
      points.value = { makeValue1, makeValue2, breakValue1, breakValue2 };
    },
    state: () => [actions.value, dksStates.value, points.value],
    // Without a tap or a hold the key would do nothing any more.
    action: () =>
      index.value !== undefined &&
      actions.value.some((usage, action) => usage && dksStates.value[action]?.some(Boolean))
        ? { name: 'DKS', page: 'DKS', value: index.value }
        : undefined,
    async writeTables() {
      const [action1 = 0, action2 = 0, action3 = 0, action4 = 0] = actions.value;
      const [action1States, action2States, action3States, action4States] = dksStates.value;
      const slot = {
        index: index.value,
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
      const others = (record.value.magneticAxisDKS ?? []).filter((each) => each.index !== index.value);
      return sendStep('setMagneticAxisDKSData', deviceId, plainCopy([...others, slot]));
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
    isFull: computed(() => index.value === undefined),
    /** Two-stage switches have their points elsewhere. */
    hasTriggerPage: keyboardConfig?.routesName.includes('trigger') ?? false,
    /** In millimetres. */
    updateSliderValue(name: keyof StrokePoints, depth: number) {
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
