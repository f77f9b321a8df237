import { exchange, reportSizeOf, type Packet } from '../engine';
import {
  buildRequestPacket,
  cutContent,
  HEADER_SIZE,
  parseAnswerPacket,
  type Answer,
  type Bytes,
} from '../frames';

interface MouseAnswer extends Answer {
  profileIndex: number;
}

/** Reads an input report as a mouse's answer; any other report gives nothing. */
function parseMouseAnswer(report: Uint8Array): MouseAnswer | undefined {
  const answer = parseAnswerPacket(report);
  return answer && { ...answer, profileIndex: report[5]! };
}

export interface MouseTransferOptions {
  cmd: number;
  contentSize?: number;
  addrStart?: number;
  data?: Bytes;
  timeout?: number;
  maxRetries?: number;
  headerCount?: number;
  /** The hardware profile that the request is about; an answer must repeat it. */
  profileIndex?: number;
  abortSignal?: AbortSignal;
  isNeedLastPacketFlag?: boolean;
  checkAddr?: boolean;
  checkProfileIndex?: boolean;
  /** Takes the place of the whole standard header; its answer is known by the command alone. */
  customHeader?: Bytes;
}

/** Sends one request to a mouse and resolves with the whole answer reports, one a packet. */
export async function transferMousePackets(
  device: HIDDevice,
  options: MouseTransferOptions,
): Promise<Uint8Array[]> {
  const { cmd, contentSize = 56, timeout = 500, maxRetries = 3, headerCount = HEADER_SIZE } = options;
  const { profileIndex = 0, isNeedLastPacketFlag = true, customHeader, abortSignal } = options;
  const checkAddr = !customHeader && (options.checkAddr ?? true);
  const checkProfileIndex = !customHeader && (options.checkProfileIndex ?? true);
  const reportSize = reportSizeOf(device, 64);

  function* packets(): Generator<Packet> {
    for (const part of cutContent(contentSize, reportSize - headerCount, options.addrStart, options.data)) {
      const { address, length, content, isLast } = part;
      yield {
        address,
        bytes: buildRequestPacket(
          cmd,
          length,
          address,
          content,
          reportSize,
          [profileIndex],
          customHeader,
          isLast && isNeedLastPacketFlag,
        ),
        matches(report) {
          const answer = parseMouseAnswer(report);
          return (
            answer?.cmd === cmd &&
            (!checkAddr || answer.addr === (address & 0xffff)) &&
            (!checkProfileIndex || answer.profileIndex === (profileIndex & 0xff))
          );
        },
      };
    }
  }

  return exchange(device, packets(), {
    command: cmd,
    timeout,
    maxRetries,
    abortSignal,
    hasAddress: !customHeader && !checkAddr,
  });
}
