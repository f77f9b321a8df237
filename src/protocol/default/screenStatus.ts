import { recordOfDevice } from '@/store/protocolStore';
import { transferPackets, type TransferOptions } from '../transport';
import { CMD } from './commands';
import { answerTimeout } from './records';
import { succeeds } from './succeeds';

/** Figures of the computer and its weather; temperatures in whole degrees. */
export interface ScreenFigures {
  cpuUsage?: number;
  cpuTemp?: number;
  gpuUsage?: number;
  gpuTemp?: number;
  currentTemp?: number;
  maxTemp?: number;
  minTemp?: number;
  weather?: number;
  humidity?: number;
}

async function send(device: HIDDevice, data: number[], options: Partial<TransferOptions> = {}) {
  const timeout = answerTimeout(recordOfDevice(device).info);
  await transferPackets(device, { cmd: CMD.SET_TEMPORARY_COMMAND_DATA, data, timeout, ...options });
  return true;
}

/** Sets a screen's clock from the local time, as "YYYY-MM-DD HH:mm:ss", and the weekday, 0 for Sunday. */
const clockOf = (screen: number) => (device: HIDDevice, _config: unknown, text: string, weekday: number) =>
  succeeds("Setting the screen's clock", async () => {
    const date = new Date(text.replace(' ', 'T'));
    if (Number.isNaN(date.getTime())) throw new RangeError(`"${text}" is no date and time`);
    if (!Number.isInteger(weekday) || weekday < 0 || weekday > 6)
      throw new RangeError(`There is no weekday ${weekday}`);
    const day = [date.getFullYear() % 100, date.getMonth() + 1, date.getDate()];
    const time = [date.getHours(), date.getMinutes(), date.getSeconds()];
    return send(device, [screen, 0x01, 0x5a, ...day, ...time, weekday]);
  });

/** Sets the clock of the dot-matrix screen. */
export const setLedDateTime = clockOf(0x3a);
/** Sets the clock of the TFT screen. */
export const setTftDateTime = clockOf(0x5a);

/** In the order in which the screen takes them. */
const figureRanges: [keyof ScreenFigures, min: number, max: number][] = [
  ['cpuUsage', 0, 100],
  ['cpuTemp', -127, 127],
  ['gpuUsage', 0, 100],
  ['gpuTemp', -127, 127],
  ['currentTemp', -127, 127],
  ['maxTemp', -127, 127],
  ['minTemp', -127, 127],
  ['weather', 0, 23],
  ['humidity', 0, 100],
];

/** Hands the TFT screen the figures that it shows; the next ones follow soon, so none is sent again. */
export const setTftScreenInfo = (device: HIDDevice, _config: unknown, figures: ScreenFigures) =>
  succeeds('Sending the screen figures', async () => {
    const values = figureRanges.map(([name, min, max]) => {
      const value = figures[name] ?? 0;
      if (!(value >= min && value <= max)) throw new RangeError(`${name} can't be ${value}`);
      return value;
    });
    return send(device, [0, 0, 0, 0, 0, 0, 0x5a, 0, 0, 0, 0, 0, ...values], { maxRetries: 0 });
  });
