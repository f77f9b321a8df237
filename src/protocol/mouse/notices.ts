import { watchReports } from '../default/notices';
import { ANSWER_MARK } from '../frames';
import type { ListenerHandle } from '@/records/deviceRecord';
import { CMD, DEVICE_NOTIFY_TYPE } from './commands';

/** What each kind of notice tells, one byte a field. */
const FIELDS = {
  [DEVICE_NOTIFY_TYPE.CONNECTION]: ['connectionStatus'],
  [DEVICE_NOTIFY_TYPE.BATTERY]: ['chargeStatus', 'batteryLevel'],
  [DEVICE_NOTIFY_TYPE.LIGHTING]: [
    'mode',
    'brightness',
    'speed',
    'direction',
    'colorMode',
    'red',
    'green',
    'blue',
  ],
  [DEVICE_NOTIFY_TYPE.PROFILE]: ['currentProfile'],
  [DEVICE_NOTIFY_TYPE.APP_KEY]: ['appType', 'keyValue', 'keyValueExt'],
  [DEVICE_NOTIFY_TYPE.DEVICE_STATE]: ['reportRate', 'currentDpiIndex'],
} as const;

type Type = keyof typeof FIELDS;
type Field = (typeof FIELDS)[Type][number];

/** A change that the mouse made by itself. */
export type DeviceNotify = { type: number; raw: Uint8Array } & Partial<Record<Field, number>>;

const START = [ANSWER_MARK, CMD.GET_DEVICE_NOTIFY];
const FIRST_FIELD = 3;

/** Reads an input report as a notice; fields beyond its end are 0, any other report gives nothing. */
function parseDeviceNotify(report: Uint8Array): DeviceNotify | undefined {
  const type = report[2];
  if (type === undefined || START.some((byte, place) => report[place] !== byte)) return undefined;
  const fields: readonly Field[] | undefined = FIELDS[type as Type];
  return (
    fields && {
      type,
      raw: report,
      ...Object.fromEntries(fields.map((field, index) => [field, report[FIRST_FIELD + index] ?? 0])),
    }
  );
}

type Callback = (notice: DeviceNotify) => unknown;

/** Watches for what the mouse changes by itself: all of it, or one type given before the callback. */
export function startDeviceStateListener(
  device: HIDDevice,
  _config: unknown,
  ...args: [callback: Callback] | [type: number, callback: Callback]
): ListenerHandle {
  const [type, callback] = args.length === 1 ? [undefined, args[0]] : args;
  if (type !== undefined && !(typeof type === 'number' && type >= 0)) {
    console.error(`"${type}" is no type of notice`);
    return { success: false };
  }
  return watchReports(device, 'mouse state', START, (report) => {
    const notice = parseDeviceNotify(report);
    if (notice && (type === undefined || notice.type === type)) callback(notice);
  });
}
