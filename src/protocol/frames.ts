/** The bytes of requests and answers, apart from any device. */
export const REQUEST_MARK = 0xaa;
export const ANSWER_MARK = 0x55;
export const HEADER_SIZE = 8;

export type Bytes = ArrayLike<number>;
export type PacketBytes = Uint8Array<ArrayBuffer>;

export interface Answer {
  header: number;
  cmd: number;
  /** Length, type or status, as the command has it. */
  lenOrType: number;
  addr: number;
  data: Uint8Array;
}

/** What one packet carries of a request's content. */
export interface ContentPart {
  address: number;
  length: number;
  content: Bytes | undefined;
  isLast: boolean;
}

/** Two bytes, the low one first; those beyond the end are 0. */
export const wordAt = (bytes: Uint8Array, place: number) =>
  (bytes[place] ?? 0) | ((bytes[place + 1] ?? 0) << 8);

export const addressOf = (report: Uint8Array) => wordAt(report, 3);

/** Reads an input report as an answer; any other report gives nothing. */
export function parseAnswerPacket(report: Uint8Array): Answer | undefined {
  if (report[0] !== ANSWER_MARK || report.length < HEADER_SIZE) {
    console.error(
      `An input report of ${report.length} bytes that starts with 0x${(report[0] ?? 0).toString(16)} is no answer`,
    );
    return undefined;
  }
  return {
    header: ANSWER_MARK,
    cmd: report[1]!,
    lenOrType: report[2]!,
    addr: addressOf(report),
    data: report.subarray(HEADER_SIZE),
  };
}

/** A zero-filled report of `size` bytes that starts with the header, followed by the content. */
function packetOf(size: number, header: Bytes, content?: Bytes): PacketBytes {
  const packet = new Uint8Array(size);
  packet.set(header);
  if (content) packet.set(content, header.length);
  return packet;
}

/** Lays out one keyboard request; `customHeader` takes the place of the whole standard header. */
export function buildRequestPacket(
  command: number,
  length: number,
  address: number,
  content?: Bytes,
  reportSize = 32,
  otherHeader: readonly (number | undefined)[] = [],
  customHeader?: Bytes,
  isLastPacket = false,
): PacketBytes {
  const header = customHeader ?? [
    REQUEST_MARK,
    command,
    length,
    address,
    address >> 8,
    otherHeader[0] ?? 0,
    otherHeader[1] ?? Number(isLastPacket),
    otherHeader[2] ?? 0,
  ];
  return packetOf(reportSize, header, content);
}

/** Cuts a request's content into parts of at most `payload` bytes. */
export function* cutContent(
  contentSize: number,
  payload: number,
  addrStart = 0,
  data?: Bytes,
): Generator<ContentPart> {
  if (payload <= 0) throw new RangeError('The reports of this device have no room for content');
  const bytes = !data || data instanceof Uint8Array ? data : Uint8Array.from(data);
  for (let offset = 0; offset < contentSize; offset += payload) {
    const length = Math.min(payload, contentSize - offset);
    yield {
      address: addrStart + offset,
      length,
      content: bytes?.subarray(offset, offset + length),
      isLast: offset + length === contentSize,
    };
  }
}

/** Joins the answers' content and keeps its first `size` bytes; answers that hold less are refused. */
export function contentOf(
  answers: readonly Uint8Array[],
  size: number,
  headerSize = HEADER_SIZE,
): Uint8Array {
  const content = new Uint8Array(size);
  let filled = 0;
  for (const answer of answers) {
    const part = answer.subarray(headerSize, headerSize + size - filled);
    content.set(part, filled);
    filled += part.length;
  }
  if (filled < size) throw new Error(`The device answered ${filled} of ${size} bytes`);
  return content;
}
