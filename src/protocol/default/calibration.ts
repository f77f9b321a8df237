import { ANSWER_MARK, REQUEST_MARK, wordAt } from '../frames';
import {
  buildRequestPacket,
  contentOf,
  isAbortError,
  reportSizeOf,
  sendOutputReport,
  transferPackets,
  waitReply,
} from '../transport';
import { byteFields } from './byteFields';
import { CMD } from './commands';
import { watchReports } from './notices';
import { succeeds } from './succeeds';

/** What the device reports of a moving key, during a calibration or a simulation test. */
export interface CalibrationSample {
  keyValue: number;
  /** 1 when the key is calibrated. */
  calibrationStatus: number;
  maxValue: number;
  minValue: number;
  currentValue: number;
  keyStroke: number;
  maxStroke: number;
}

export interface MagneticAxisStatus {
  keyValue: number;
  /** 2 when the key is calibrated. */
  calibrationStatus: number;
  adcValue: number;
  currentStroke: number;
}

type OnSample = (sample: CalibrationSample) => void;

const SAMPLE_SIZE = 13;
const sampleBytes = byteFields({ keyValue: 2, calibrationStatus: 3 });

const parseCalibrationReport = (report: Uint8Array): CalibrationSample => ({
  ...sampleBytes.read(report),
  maxValue: wordAt(report, 4),
  minValue: wordAt(report, 6) & 0x7fff,
  currentValue: wordAt(report, 8),
  keyStroke: wordAt(report, 10),
  maxStroke: wordAt(report, 12),
});

/** Both streams send the same samples: a device has one watcher, that of the last start. */
const watchers = new WeakMap<HIDDevice, () => void>();

function stopWatching(device: HIDDevice) {
  watchers.get(device)?.();
  watchers.delete(device);
}

const sendCommand = (device: HIDDevice, command: number) =>
  sendOutputReport(device, buildRequestPacket(command, 0, 0, undefined, reportSizeOf(device)));

const startStream =
  (kind: string, command: number) => (device: HIDDevice, _config: unknown, onSample: OnSample) =>
    succeeds(`Starting the ${kind}`, async () => {
      const send = () => sendCommand(device, command);
      await waitReply(device, { command, timeout: 1000, send }, () => undefined);
      stopWatching(device);
      const start = [ANSWER_MARK, CMD.GET_MAGNETIC_AXIS_CALIBRATION_DATA];
      const { success, removeListener } = watchReports(
        device,
        kind,
        start,
        (report) => onSample(parseCalibrationReport(report)),
        SAMPLE_SIZE,
      );
      if (removeListener) watchers.set(device, removeListener);
      return success;
    });

const stopStream = (kind: string, command: number) => (device: HIDDevice, _config?: unknown) =>
  succeeds(`Stopping the ${kind}`, async () => {
    stopWatching(device);
    await sendCommand(device, command);
    return true;
  });

/** Starts a calibration: each moving key's samples go to the callback until it is stopped. */
export const startCalibration = startStream('calibration', CMD.SET_CALIBRATION_ON);
/** Stops a calibration. */
export const stopCalibration = stopStream('calibration', CMD.SET_CALIBRATION_OFF);
/** Starts a test that reports the travel of each moving key. */
export const startSimulationTest = startStream('simulation test', CMD.SET_SIMULATION_TEST_ON);
/** Stops the travel test. */
export const stopSimulationTest = stopStream('simulation test', CMD.SET_SIMULATION_TEST_OFF);

const switchPolled = (what: string, cmd: number) => (device: HIDDevice, _config?: unknown) =>
  succeeds(what, async () => {
    await transferPackets(device, {
      cmd,
      customHeader: [REQUEST_MARK, cmd, 0, 0, 0, 0, 0, 0],
      timeout: 2000,
    });
    return true;
  });

/** Starts a calibration whose progress is asked for with `getMagneticAxisStatus`. */
export const startCalibrationV2 = switchPolled('Starting the calibration', CMD.SET_CALIBRATION_ON_V2);
/** Stops such a calibration. */
export const stopCalibrationV2 = switchPolled('Stopping the calibration', CMD.SET_CALIBRATION_OFF_V2);

const STATUS_SIZE = 8;

/** Asks how far some keys are calibrated; the list is empty when that failed or was cancelled. */
export async function getMagneticAxisStatus(
  device: HIDDevice,
  _config: unknown,
  slots: number[],
  batch = 0,
  isLastBatch = false,
  abortSignal?: AbortSignal,
): Promise<MagneticAxisStatus[]> {
  try {
    const contentSize = slots.length * STATUS_SIZE;
    const answers = await transferPackets(device, {
      cmd: CMD.GET_MAGNETIC_AXIS_STATUS,
      contentSize,
      addrStart: batch * (reportSizeOf(device) - STATUS_SIZE),
      data: slots.flatMap((slot) => [slot, 0, 0, 0, 0, 0, 0, 0]),
      isNeedLastPacketFlag: isLastBatch,
      checkAddr: true,
      timeout: 2000,
      abortSignal,
    });
    const content = contentOf(answers, contentSize);
    return slots.map((keyValue, index) => ({
      keyValue,
      calibrationStatus: content[index * STATUS_SIZE]!,
      adcValue: wordAt(content, index * STATUS_SIZE + 1),
      currentStroke: wordAt(content, index * STATUS_SIZE + 3),
    }));
  } catch (error) {
    if (!isAbortError(error)) console.error('Reading the calibration status failed', error);
    return [];
  }
}
