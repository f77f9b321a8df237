import { u16BigEndian } from './memory';

const SECTOR = 4096;
const HEADER = 9;
const NO_CHECKSUM = 0xffff;

export function crc16(bytes: Uint8Array) {
  let crc = 0xffff;
  for (const byte of bytes) {
    crc ^= byte << 8;
    for (let bit = 0; bit < 8; bit++) crc = ((crc << 1) ^ (crc & 0x8000 ? 0x1021 : 0)) & 0xffff;
  }
  return crc;
}

const UPDATE_STATUS = { ok: 0, packetMissing: 2, wrongChecksum: 3 };

/** Puts a new firmware image together and checks each sector. */
export class UpdateReceiver {
  /** The last complete image. */
  image?: Uint8Array;
  #buffer = new Uint8Array();
  /** End offset of each packet, by packet number; packet 0 stands for the start. */
  #ends: (number | undefined)[] = [0];

  /** The status to answer with; nothing for a packet that goes unacknowledged. */
  receive(report: Uint8Array): { status?: number; finished: boolean } {
    const number = u16BigEndian(report, 2);
    const total = u16BigEndian(report, 4);
    const length = report[6] ?? 0;
    const checksum = u16BigEndian(report, 7);
    if (number === 1) {
      this.#buffer = new Uint8Array(total * (report.length - HEADER));
      this.#ends = [0];
    }
    const start = this.#ends[number - 1];
    const end = start === undefined ? undefined : start + length;
    this.#ends[number] = end;
    if (start !== undefined) this.#buffer.set(report.subarray(HEADER, HEADER + length), start);

    const isLast = number === total;
    const endsSector = end === undefined ? checksum !== NO_CHECKSUM : end % SECTOR === 0;
    if (!isLast && !endsSector)
      return number === 1 ? { status: UPDATE_STATUS.ok, finished: false } : { finished: false };
    if (end === undefined) return { status: UPDATE_STATUS.packetMissing, finished: false };
    const sector = this.#buffer.subarray(Math.floor((end - 1) / SECTOR) * SECTOR, end);
    if (crc16(sector) !== checksum) return { status: UPDATE_STATUS.wrongChecksum, finished: false };
    if (isLast) this.image = this.#buffer.slice(0, end);
    return { status: UPDATE_STATUS.ok, finished: isLast };
  }
}
