import { toRaw } from 'vue';
import { awaitReport, exchange, reportSizeOf, sendOutputReport, type Packet } from './engine';
import {
  addressOf,
  buildRequestPacket,
  cutContent,
  HEADER_SIZE,
  parseAnswerPacket,
  type Bytes,
} from './frames';

export { AbortError, isAbortError, reportSizeOf, sendOutputReport, setLinkLossHandler } from './engine';
export { buildRequestPacket, contentOf, parseAnswerPacket, type Answer, type Bytes } from './frames';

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

const hasPage = ({ collections }: HIDDevice, usagePage?: number) =>
  collections.some((collection) => collection.usagePage === usagePage);

/**
 * The second interface of a product, which takes large uploads; false when the page has none. Two keyboards of one
 * model are listed in one order: the place of `device` among them is that of its second interface.
 */
export async function findCompanionDevice(
  productId: number,
  usagePage = 0xff67,
  device?: HIDDevice,
): Promise<HIDDevice | false> {
  const ofProduct = (await navigator.hid.getDevices()).filter((other) => other.productId === productId);
  const companions = ofProduct.filter((other) => hasPage(other, usagePage));
  const ownPage = device?.collections[0]?.usagePage;
  const place = device ? ofProduct.filter((other) => hasPage(other, ownPage)).indexOf(toRaw(device)) : 0;
  const companion = companions[place] ?? companions[0];
  if (!companion) {
    console.warn(`Product ${productId} has no interface for large uploads`);
    return false;
  }
  if (!companion.opened) await companion.open();
  return companion;
}
