/*
 * Shows the mouse's sensitivity levels in DPI and writes changes back in sensor steps. Reading
 * goes from the block of `useMouseBlock`, pending changes included, through the levels in use to
 * `dpiList`; writing builds whole replacement arrays and hands them to `change`. Whether the axes
 * of a level are set apart isn't stored in the mouse but kept here and derived from the levels
 * when the record changes from outside.
 */
import { computed, ref, watch } from 'vue';
import type { DpiLevel } from '@/records/deviceRecord';
import { hexToRgb, rgbToHex } from '@/utils/colors';
import { useMouseBlock } from './useMouseBlock';

export const MAX_DPI_LEVELS = 8;
const DEFAULT_STEP = 50;
const HIGHEST_DPI = 26000;
const NEW_LEVEL_DPI = 800;

export type DpiAxis = 'x' | 'y' | 'xy';

/** A level in use, in DPI. */
export interface ShownDpiLevel {
  /** Its place among the eight of the mouse. */
  index: number;
  x: number;
  y: number;
  color: string;
  isIndependent: boolean;
}

/** The sensitivity levels of the current mouse. */
export function useMouseDpi() {
  const { record, block, change, isWriting } = useMouseBlock('gameModeInfo');

  const info = computed(() => record.value.deviceInfo);
  // `||` also replaces a reported 0, which would otherwise be divided by.
  const sensorStep = computed(() => info.value.sensorStep || DEFAULT_STEP);
  const dpiStep = computed(() => info.value.dpiStep || sensorStep.value);
  // The lowest sensitivity is one step of the control.
  const minDpi = dpiStep;
  // The device gives its maximum in sensor steps: 520 steps of 50 are 26000.
  const maxDpi = computed(() => (info.value.maxDpiLevel ?? 0) * sensorStep.value || HIGHEST_DPI);
  // At least one step, because `addDpi` takes a level with 0 on an axis for one without values.
  const stepsOf = (dpi: number) => Math.max(1, Math.round(dpi / sensorStep.value));

  /** Levels whose axes are set apart, also while both happen to be equal. */
  const independent = ref(new Set<number>());
  // Runs synchronously, so that `isWriting` still tells whose change it is at the moment when the
  // record changes.
  watch(
    () => record.value.gameModeInfo,
    (settings) => {
      // Its own writes leave the switches alone; another profile brings its own.
      if (isWriting.value) return;
      const apart = settings?.dpiGroups.flatMap(({ x, y }, index) => (x === y ? [] : [index]));
      independent.value = new Set(apart);
    },
    { immediate: true, flush: 'sync' },
  );

  const support = computed(() => block.value?.dpiSupport ?? []);
  // Keeps the places of the used levels: a support of 1, 0, 1 gives 0 and 2.
  const used = computed(() => support.value.flatMap((isUsed, index) => (isUsed ? [index] : [])));
  const currentDpiIndex = computed(() => block.value?.currentDpiIndex ?? 0);
  const levelOf = (index: number) => block.value?.dpiGroups[index];
  const dpiList = computed(() =>
    used.value.flatMap((index): ShownDpiLevel[] => {
      const level = levelOf(index);
      if (!level) return [];
      const [x, y] = [level.x * sensorStep.value, level.y * sensorStep.value];
      return [{ index, x, y, color: rgbToHex(level), isIndependent: independent.value.has(index) }];
    }),
  );
  const canAdd = computed(() => used.value.length < MAX_DPI_LEVELS);
  const canDelete = computed(() => used.value.length > 1);

  // Replaces the whole array, since pending changes cover the block field by field. It starts from
  // the block with pending changes, so quick edits of two levels don't undo each other.
  const withLevel = (index: number, fields: Partial<DpiLevel>) => ({
    dpiGroups: block.value!.dpiGroups.map((level, at) => (at === index ? { ...level, ...fields } : level)),
  });

  function updateDpi(index: number, axis: DpiAxis, dpi: number | null) {
    // An emptied number field gives null, which leaves the level as it is.
    if (dpi === null || !levelOf(index)) return;
    const steps = stepsOf(Math.min(Math.max(dpi, minDpi.value), maxDpi.value));
    // Waits for the control to rest, so that dragging doesn't write every value on the way.
    change(withLevel(index, axis === 'xy' ? { x: steps, y: steps } : { [axis]: steps }), 'soon');
  }

  function toggleIndependent(index: number, isOn: boolean) {
    const level = levelOf(index);
    if (!level) return;
    if (isOn) independent.value.add(index);
    else independent.value.delete(index);
    // Setting the axes apart writes nothing; joining them writes only if y has to take over the
    // value of x.
    if (!isOn && level.x !== level.y) change(withLevel(index, { y: level.x }));
  }

  function updateColor(index: number, color: string) {
    if (levelOf(index)) change(withLevel(index, hexToRgb(color)));
  }

  function selectDpi(index: number) {
    if (index !== currentDpiIndex.value && levelOf(index)) change({ currentDpiIndex: index });
  }

  const withSupport = (index: number, isUsed: 0 | 1) => ({
    dpiSupport: support.value.map((was, at) => (at === index ? isUsed : was)),
  });

  /** Takes the first free level into use, with the values that it had before. */
  function addDpi() {
    const index = support.value.findIndex((isUsed) => !isUsed);
    // Without a free place the index is -1, which finds no level and ends here.
    const level = levelOf(index);
    if (!level) return;
    const steps = stepsOf(NEW_LEVEL_DPI);
    const isNew = !level.x || !level.y;
    independent.value.delete(index);
    // Support and starting values go out in one change. Spreading `false` adds nothing, so a level
    // that had values keeps them; otherwise 800 DPI become 16 steps of 50.
    change({ ...withSupport(index, 1), ...(isNew && withLevel(index, { x: steps, y: steps })) });
  }

  function deleteDpi(index: number) {
    if (!canDelete.value || !support.value[index]) return;
    const [first = 0] = used.value.filter((other) => other !== index);
    // If the current level goes, the first remaining one takes over: of 0, 2 and 3, deleting a
    // current 0 selects 2.
    change({ ...withSupport(index, 0), ...(index === currentDpiIndex.value && { currentDpiIndex: first }) });
  }

  return {
    dpiList,
    currentDpiIndex,
    minDpi,
    maxDpi,
    dpiStep,
    canAdd,
    canDelete,
    updateDpi,
    toggleIndependent,
    updateColor,
    selectDpi,
    addDpi,
    deleteDpi,
  };
}
