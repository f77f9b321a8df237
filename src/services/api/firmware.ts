import * as v from 'valibot';
import type { ConnectType } from '@/config/deviceConfig';
import { askApi, post } from './request';

interface FirmwareUpdateQuery {
  supplier_name: string;
  connect_type: ConnectType;
  vid: number;
  pid: number;
  product_name: string;
  /** Both only for a keyboard behind a receiver. */
  manufacturer?: number;
  product?: number;
}

const textOrNumber = v.union([v.number(), v.string()]);
/** What helps to choose or to tell; of another form it counts as missing, and hides no offer. */
const extra = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.optional(v.fallback(v.nullable(schema), null));
const flag = v.optional(v.pipe(v.unknown(), v.transform(Boolean)));

const firmware = v.object({
  productId: v.number(),
  productName: v.string(),
  manufacturer: extra(textOrNumber),
  product: extra(textOrNumber),
  /** The version, a decimal number. */
  v: textOrNumber,
  file_name: v.string(),
  /** The SHA-256 of the file, in hexadecimal. One that can't be read still keeps a file from being installed. */
  sha256: v.optional(
    v.pipe(
      v.unknown(),
      v.transform((digest) => (digest === null || digest === '' ? undefined : String(digest))),
    ),
  ),
  /** The program can install the file itself; otherwise it is only downloaded. */
  isHex: flag,
  hexType: extra(v.number()),
  csType: extra(v.number()),
  isBootUpdate: flag,
  updateLog: extra(v.string()),
  /** Offered only to who asks for it. */
  isHideHome: flag,
});
/** One firmware that the maker offers. */
export type FirmwareUpdateEntry = v.InferOutput<typeof firmware>;

/** One entry that can't be read doesn't take the others with it. */
const offers = v.pipe(
  v.unknown(),
  v.transform((data) =>
    [data ?? []].flat().flatMap((entry) => {
      const { success, output } = v.safeParse(firmware, entry);
      return success ? [output] : [];
    }),
  ),
);

/** Asks the maker's service for the firmware of a model. Fails when no answer can be had. */
export async function queryFirmwareUpdate(query: FirmwareUpdateQuery): Promise<FirmwareUpdateEntry[]> {
  const { code, msg, data } = await askApi('/firmware/query', offers, post(query));
  if (!data) throw new Error(`The firmware service refused: ${msg || code}`);
  return data;
}
