import { tryOnScopeDispose, useEventListener, useThrottleFn } from '@vueuse/core';
import { computed, ref, shallowRef, watch } from 'vue';
import { sensitivityLimits } from '@/composables/keys/travelRecords';
import type { LayoutKey } from '@/records/deviceRecord';
import type { CalibrationSample } from '@/protocol/default/calibration';
import { sendReport } from '@/protocol/sendReport';
import { devices } from '@/store/deviceTable';
import type { HeldDevice } from '@/store/heldDevice';
import { surfaces } from '@/styles/theme';
import { createQueue } from '@/utils/queue';
import { waitMs } from '@/utils/timing';

/** As many keys as one report asks for. */
const BATCH_SIZE = 7;
const CALIBRATED_STREAMED = 1;
const CALIBRATED_POLLED = 2;
/** Milliseconds between two pictures of the keys, however fast they are reported. */
const FRAME_TIME = 33;
const REFUSAL_PAUSE = 100;
/** The longest travel that the read-outs show, in millimetres. */
export const LONGEST_TRAVEL = 4;

interface KeyStroke {
  isCalibrated: boolean;
  /** In millimetres. */
  travel: number;
}

/**
 * Lets the keyboard learn how far each key goes while the user presses them. Newer keyboards are asked for the
 * state of their keys, the others report each moving key by themselves.
 */
export function useCalibration({ deviceId, record }: HeldDevice) {
  const isPolled = record.value.deviceInfo.frameVersion === 1;
  const stepsPerMillimetre = record.value.deviceInfo.rtPrecision === 2 ? 1000 : 100;

  const isShowCalibrationDrawer = ref(false);
  let strokes = new Map<number, KeyStroke>();
  const shownStrokes = shallowRef(strokes);
  const showStrokes = useThrottleFn(() => (shownStrokes.value = new Map(strokes)), FRAME_TIME, true);

  function note(slot: number, stroke: number, isReported: boolean) {
    const travel = stroke / stepsPerMillimetre;
    const known = strokes.get(slot);
    // Some keyboards report it for a moment only.
    const isCalibrated = isReported || known?.isCalibrated === true;
    // Most keys lie still, and drawing them all would hold up the next request.
    if (known?.travel === travel && known.isCalibrated === isCalibrated) return;
    strokes.set(slot, { travel, isCalibrated });
    void showStrokes();
  }

  // --- Running -------------------------------------------------------------------------------------------------
  /** Start, stop and clear reach the keyboard in the order in which they were asked for. */
  const inOrder = createQueue();
  let running: AbortController | undefined;

  const begin = (signal: AbortSignal) =>
    inOrder(async () => {
      if (signal.aborted) return true;
      if (isPolled) return sendReport('startCalibrationV2', deviceId);
      const onSample = ({ keyValue, keyStroke, calibrationStatus }: CalibrationSample) => {
        if (!signal.aborted) note(keyValue, keyStroke, calibrationStatus === CALIBRATED_STREAMED);
      };
      return sendReport('startCalibration', deviceId, onSample);
    });

  /** Asks for all keys again and again until it is stopped; after a refusal it starts with the first ones. */
  async function poll(signal: AbortSignal) {
    const slots = record.value.keyList.flat().map(({ value }) => value);
    const batches = Math.ceil(slots.length / BATCH_SIZE);
    if (batches === 0) return;
    let batch = 0;
    while (!signal.aborted) {
      const states = await sendReport(
        'getMagneticAxisStatus',
        deviceId,
        slots.slice(batch * BATCH_SIZE, (batch + 1) * BATCH_SIZE),
        batch,
        batch === batches - 1,
        signal,
      );
      if (signal.aborted) return;
      batch = states?.length ? (batch + 1) % batches : 0;
      if (!states?.length) await waitMs(REFUSAL_PAUSE);
      for (const { keyValue, currentStroke, calibrationStatus } of states ?? [])
        note(keyValue, currentStroke, calibrationStatus === CALIBRATED_POLLED);
    }
  }

  async function handleResetKeys() {
    if (running) return;
    const run = (running = new AbortController());
    strokes = new Map();
    shownStrokes.value = strokes;
    isShowCalibrationDrawer.value = true;
    if (!(await begin(run.signal))) {
      if (running === run) close();
      return;
    }
    if (!isPolled || run.signal.aborted) return;
    await poll(run.signal);
    if (running === run) await handleSaveCalibration();
  }

  function close() {
    running?.abort();
    running = undefined;
    isShowCalibrationDrawer.value = false;
  }

  /** Ends the calibration; the keyboard keeps what it has learned. */
  async function handleSaveCalibration() {
    if (!running) return;
    close();
    await inOrder(() => sendReport(isPolled ? 'stopCalibrationV2' : 'stopCalibration', deviceId));
  }

  /** Makes the keyboard forget what it has learned, while the calibration goes on. */
  async function handleClearCalibration() {
    if (!(await inOrder(() => sendReport('clearCalibration', deviceId)))) return;
    for (const stroke of strokes.values()) stroke.isCalibrated = false;
    void showStrokes();
  }

  watch(
    () => devices.get(deviceId)?.isConnected,
    (isConnected) => !isConnected && close(),
  );
  tryOnScopeDispose(() => void handleSaveCalibration());
  // A keyboard that is left in its calibration doesn't type.
  useEventListener(window, 'pagehide', () => void handleSaveCalibration());

  // --- What it shows ---------------------------------------------------------------------------------------------
  const fullTravelOf = ({ value }: LayoutKey) =>
    sensitivityLimits(record.value.magneticAxisRT?.[value]?.axisType).max;

  /** The keys with the bar of their travel, and green once they are calibrated. */
  const calibrationKeyList = computed(() =>
    record.value.keyList.map((row) =>
      row.map((key): LayoutKey => {
        const { travel = 0, isCalibrated } = shownStrokes.value.get(key.value) ?? {};
        return {
          ...key,
          userKey: undefined,
          calibrationHeight: Math.round(100 * Math.min(travel / fullTravelOf(key), 1)),
          bgColor: isCalibrated ? surfaces.light.good : undefined,
        };
      }),
    ),
  );

  const progress = computed(() => {
    const keys = record.value.keyList.flat();
    const calibrated = keys.filter(({ value }) => shownStrokes.value.get(value)?.isCalibrated).length;
    return {
      calibrated,
      total: keys.length,
      percent: keys.length && Math.round((100 * calibrated) / keys.length),
    };
  });

  const travelOf = ({ value }: LayoutKey) => shownStrokes.value.get(value)?.travel ?? 0;
  /** The key that is pressed furthest; none while all are up. */
  const currentKey = computed(() => {
    const keys = record.value.keyList.flat();
    const deepest = Math.max(...keys.map(travelOf));
    return deepest > 0 ? keys.find((key) => travelOf(key) === deepest) : undefined;
  });
  const currentTravel = computed(() =>
    currentKey.value ? Math.min(travelOf(currentKey.value), LONGEST_TRAVEL) : 0,
  );
  const travelDigits = stepsPerMillimetre === 1000 ? 3 : 2;

  return {
    isShowCalibrationDrawer,
    calibrationKeyList,
    progress,
    currentKey,
    currentTravel,
    travelDigits,
    handleResetKeys,
    handleSaveCalibration,
    handleClearCalibration,
  };
}

export type Calibration = ReturnType<typeof useCalibration>;
