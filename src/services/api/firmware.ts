import { build } from '@/config/build';
import type { ConnectType } from '@/config/deviceConfig';
import { httpRequest } from '../http';

export interface FirmwareUpdateQuery {
  supplier_name: string;
  connect_type: ConnectType;
  vid: number;
  pid: number;
  product_name: string;
  /** Both only for a keyboard behind a receiver. */
  manufacturer?: number;
  product?: number;
}

/** One firmware that the maker offers. */
export interface FirmwareUpdateEntry {
  productId: number;
  productName: string;
  manufacturer?: number | string;
  product?: number | string;
  /** The version, a decimal number. */
  v: number | string;
  file_name: string;
  /** The SHA-256 of the file, in hexadecimal. */
  sha256?: string;
  /** The program can install the file itself; otherwise it is only downloaded. */
  isHex: boolean;
  hexType?: number;
  csType?: number;
  isBootUpdate?: boolean;
  updateLog?: string;
  /** Offered only to who asks for it. */
  isHideHome?: boolean;
}

interface Answer {
  code: number;
  data?: unknown;
  msg?: string;
}

const isAnswer = (value: unknown): value is Answer =>
  typeof value === 'object' && value !== null && 'code' in value;

const isEntry = (value: unknown): value is FirmwareUpdateEntry => {
  const { file_name, productName, v } = (value ?? {}) as Partial<FirmwareUpdateEntry>;
  return (
    typeof file_name === 'string' &&
    typeof productName === 'string' &&
    ['number', 'string'].includes(typeof v)
  );
};

/** Asks the maker's service for the firmware of a model. Fails when no answer can be had. */
export async function queryFirmwareUpdate(query: FirmwareUpdateQuery): Promise<FirmwareUpdateEntry[]> {
  if (!build.apiUrl) throw new Error('No firmware service is configured');
  const { data: answer } = await httpRequest(`${build.apiUrl}/firmware/query`, {
    method: 'POST',
    body: query,
  });
  if (!isAnswer(answer)) throw new Error("The firmware service's answer can't be read");
  if (answer.code !== 1) throw new Error(`The firmware service refused: ${answer.msg ?? answer.code}`);
  return [answer.data ?? []].flat().filter(isEntry);
}
