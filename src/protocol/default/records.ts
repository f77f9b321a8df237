import { recordOfDevice } from '@/store/protocolStore';
import type { DeviceInfo, DeviceStorage } from '@/records/deviceRecord';
import { contentOf, transferPackets, type Bytes } from '../transport';

/** A fixed-size block of the device that is kept in one field of the device's record. */
export interface RecordFormat<Field extends keyof DeviceStorage, Value = NonNullable<DeviceStorage[Field]>> {
  field: Field;
  read: number;
  write: number;
  size: number;
  /** Milliseconds a report may take; slow devices get 2000 all the same. */
  timeout?: number;
  writeTimeout?: number;
  decode: (bytes: Uint8Array, info: Partial<DeviceInfo>) => Value;
  encode: (value: Value, info: Partial<DeviceInfo>) => Bytes;
}

/** How long a device may take to answer, by the frame version that it told. */
export const answerTimeout = ({ frameVersion }: Partial<DeviceInfo>, usual = 500) =>
  frameVersion === 1 ? 2000 : usual;

/** Reads a block and stores it in the record of the device it came from. */
export async function readRecord<F extends keyof DeviceStorage>(
  device: HIDDevice,
  { field, read, size, timeout, decode }: RecordFormat<F>,
): Promise<NonNullable<DeviceStorage[F]>> {
  const record = recordOfDevice(device);
  const { info } = record;
  const answers = await transferPackets(device, {
    cmd: read,
    contentSize: size,
    timeout: answerTimeout(info, timeout),
  });
  const value = decode(contentOf(answers, size), info);
  record.storage[field] = value;
  return value;
}

/** Writes a block and, once the device has answered, stores the value as it was given. */
export async function writeRecord<F extends keyof DeviceStorage>(
  device: HIDDevice,
  { field, write, size, timeout, writeTimeout = timeout, encode }: RecordFormat<F>,
  value: NonNullable<DeviceStorage[F]>,
): Promise<true> {
  const record = recordOfDevice(device);
  const { info } = record;
  await transferPackets(device, {
    cmd: write,
    contentSize: size,
    data: encode(value, info),
    timeout: answerTimeout(info, writeTimeout),
  });
  record.storage[field] = value;
  return true;
}
