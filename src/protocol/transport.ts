import { awaitReport, exchange, reportSizeOf, sendOutputReport, type Packet } from './engine';
import {
  addressOf,
  buildRequestPacket,
  cutContent,
  HEADER_SIZE,
  parseAnswerPacket,
  type Bytes,
} from './frames';

export { isAbortError, reportSizeOf, sendOutputReport, setLinkLossHandler } from './engine';
export { buildRequestPacket, contentOf, type Bytes } from './frames';

/** The factory Fn layer, which older keyboards lack. */
const OPTIONAL_COMMAND = 0x1c;

export interface AnswerWait {
  command: number;
  timeout?: number;
  addr?: number;
  /** Reads the address from a raw answer that holds it elsewhere. */
  parseAddr?: (report: Uint8Array) => number;
  abortSignal?: AbortSignal;
  /** Runs once the wait is armed; its failure ends the wait. */
  send?: () => Promise<unknown>;
}

const answers =
  ({ command, addr, parseAddr }: AnswerWait) =>
  (report: Uint8Array) => {
    if (parseAnswerPacket(report)?.cmd !== command) return false;
    if (addr === undefined) return true;
    return parseAddr ? parseAddr(report) === addr : addressOf(report) === (addr & 0xffff);
  };

/** Resolves with the mapping of the first answer to a command. */
export async function waitReply<T>(
  device: HIDDevice,
  wait: AnswerWait,
  map: (report: Uint8Array) => T,
): Promise<T> {
  return map(await awaitReport(device, { timeout: 50, ...wait, matches: answers(wait) }));
}

export interface TransferOptions {
  cmd: number;
  contentSize?: number;
  addrStart?: number;
  data?: Bytes;
  timeout?: number;
  maxRetries?: number;
  headerCount?: number;
  /** Up to three bytes for header bytes 5 to 7. */
  otherHeader?: readonly (number | undefined)[];
  /** Takes the place of the whole standard header. */
  customHeader?: Bytes;
  responseDevice?: HIDDevice;
  responseCmd?: number;
  abortSignal?: AbortSignal;
  isNeedLastPacketFlag?: boolean;
  checkAddr?: boolean;
  parseAddr?: (report: Uint8Array) => number;
  skipResponse?: boolean;
  /** Bytes of one report, where the device's own declaration won't do. */
  reportSize?: number;
}

/**
 * Sends one request, cut into as many reports as it needs, and resolves with the whole answer reports.
 * A request without re-sends (`maxRetries` 0) that stays unanswered gives an empty list.
 */
export async function transferPackets(device: HIDDevice, options: TransferOptions): Promise<Uint8Array[]> {
  const { cmd, contentSize = 24, timeout = 500, maxRetries = 3, headerCount = HEADER_SIZE } = options;
  const { responseCmd = cmd, isNeedLastPacketFlag = true, checkAddr = false, abortSignal } = options;
  const { reportSize = reportSizeOf(device) } = options;

  function* packets(): Generator<Packet> {
    for (const part of cutContent(contentSize, reportSize - headerCount, options.addrStart, options.data)) {
      yield {
        address: part.address,
        bytes: buildRequestPacket(
          cmd,
          part.length,
          part.address,
          part.content,
          reportSize,
          options.otherHeader,
          options.customHeader,
          part.isLast && isNeedLastPacketFlag,
        ),
        matches: answers({
          command: responseCmd,
          addr: checkAddr ? part.address : undefined,
          parseAddr: options.parseAddr,
        }),
      };
    }
  }

  if (options.skipResponse) {
    for (const { bytes } of packets()) await sendOutputReport(device, bytes, abortSignal);
    return [];
  }
  return exchange(device, packets(), {
    command: cmd,
    responseCommand: responseCmd,
    responseDevice: options.responseDevice,
    timeout,
    maxRetries,
    abortSignal,
    hasAddress: !options.customHeader && !checkAddr,
    isOptional: cmd === OPTIONAL_COMMAND,
  });
}

/** Of second interfaces, which take large uploads. */
const UPLOAD_PAGE = 0xff67;

/**
 * The second interfaces that may be the device's: its own and, as nothing tells which belongs to which, those of others
 * of its model.
 */
export async function findCompanions({ productId, productName }: HIDDevice): Promise<HIDDevice[]> {
  const ofProduct = (await navigator.hid.getDevices()).filter(
    (other) =>
      other.productId === productId && other.collections.some(({ usagePage }) => usagePage === UPLOAD_PAGE),
  );
  const ofModel = ofProduct.filter((other) => other.productName === productName);
  return ofModel.length ? ofModel : ofProduct;
}
