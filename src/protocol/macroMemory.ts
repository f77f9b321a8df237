import { isAbortError } from './engine';
import type { MacroAction, MacroData } from '@/records/deviceRecord';

/**
 * The macro memory of keyboards and mice: a table with the address of each macro's block, then the blocks.
 * A block is its number of actions times two, in four bytes, followed by four bytes an action.
 */
export const ENTRY_SIZE = 4;
/** How many macros a device of each kind keeps. */
export const macroSlots = { keyboard: 100, mouse: 32 };
/** What macros take of the memory for their steps. */
export const macroSizeOf = (macros: { actions: unknown[] }[]) =>
  macros.reduce((size, { actions }) => size + ENTRY_SIZE * (1 + actions.length), 0);
const ADDRESS_SPACE = 0x10000;
const ERASED = 0xffffffff;
/** What a step presses: a key or a mouse button. */
export const KEY_ACTION = 3;
export const MOUSE_ACTION = 1;
/** Also a second type, which older macros have. */
export const mouseActions = [MOUSE_ACTION, 2];

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

function decodeActions(bytes: Uint8Array): MacroAction[] {
  const view = viewOf(bytes);
  return Array.from({ length: bytes.length / ENTRY_SIZE }, (_, index) => {
    const start = index * ENTRY_SIZE;
    const flags = view.getUint8(start + 3);
    return {
      isPress: flags >= 0x80,
      actionType: (flags >> 4) & 7,
      keyCode: view.getUint8(start + 2),
      delay: view.getUint16(start, true),
    };
  });
}

function encodeBlock(actions: MacroAction[]): Uint8Array {
  const bytes = new Uint8Array(ENTRY_SIZE * (actions.length + 1));
  const view = viewOf(bytes);
  view.setUint16(0, actions.length * 2, true);
  actions.forEach(({ isPress, actionType, keyCode, delay }, index) => {
    if (keyCode > 0xff) throw new RangeError(`A macro can't hold the key ${keyCode}`);
    const type = mouseActions.includes(actionType) ? MOUSE_ACTION : KEY_ACTION;
    const start = ENTRY_SIZE * (index + 1);
    view.setUint16(start, delay, true);
    view.setUint8(start + 2, keyCode);
    view.setUint8(start + 3, (isPress ? 0x80 : 0) | (type << 4));
  });
  return bytes;
}

export type ReadMemory = (address: number, size: number, maxRetries?: number) => Promise<Uint8Array>;
export type WriteMemory = (
  address: number,
  bytes: Uint8Array,
  isNeedLastPacketFlag: boolean,
) => Promise<unknown>;

const isFree = (address: number) => address === 0 || address === ERASED;

/** Reads every macro of a device with room for `slots`; names are kept on the computer and come from `known`. */
export async function readMacros(
  slots: number,
  read: ReadMemory,
  known: MacroData[] = [],
): Promise<MacroData[]> {
  const table = viewOf(await read(0, slots * ENTRY_SIZE));

  async function readActions(address: number) {
    if (address + ENTRY_SIZE > ADDRESS_SPACE) throw new RangeError(`There is no address ${address}`);
    const count = viewOf(await read(address, ENTRY_SIZE)).getUint16(0, true) >> 1;
    const size = count * ENTRY_SIZE;
    if (address + ENTRY_SIZE + size > ADDRESS_SPACE) throw new RangeError(`${count} actions don't fit`);
    return size ? decodeActions(await read(address + ENTRY_SIZE, size)) : [];
  }

  const macros: MacroData[] = [];
  for (let macroId = 0; macroId < slots; macroId++) {
    const address = table.getUint32(macroId * ENTRY_SIZE, true);
    if (isFree(address)) continue;
    try {
      const actions = await readActions(address);
      const name = known.find((macro) => macro.macroId === macroId)?.name;
      macros.push({ macroId, ...(name !== undefined && { name }), actions });
    } catch (error) {
      // A device that fell silent rejects with a list: its other macros would only seem to be gone.
      if (Array.isArray(error) || isAbortError(error)) throw error;
      console.warn(`Macro ${macroId} can't be read`, error);
    }
  }
  return macros;
}

/** Whether a device has just these macros. It reads no more than they take, whatever the lengths say that it holds. */
export async function holdsMacros(slots: number, read: ReadMemory, macros: MacroData[]): Promise<boolean> {
  const table = viewOf(await read(0, slots * ENTRY_SIZE));
  for (let slot = 0; slot < slots; slot++) {
    const address = table.getUint32(slot * ENTRY_SIZE, true);
    const actions = macros.find(({ macroId }) => macroId === slot)?.actions ?? [];
    if (isFree(address) !== (actions.length === 0)) return false;
    if (isFree(address)) continue;
    const block = encodeBlock(actions);
    if (address + block.length > ADDRESS_SPACE) return false;
    const stored = await read(address, block.length);
    if (block.some((byte, at) => byte !== stored[at])) return false;
  }
  return true;
}

/** Writes the whole macro memory anew: the table first, then all blocks in one request. */
export async function writeMacros(slots: number, write: WriteMemory, macros: MacroData[]): Promise<void> {
  const table = new Uint8Array(slots * ENTRY_SIZE);
  const blocks: number[] = [];
  for (const { macroId, actions } of macros) {
    if (!Number.isInteger(macroId) || macroId < 0 || macroId >= slots) {
      throw new RangeError(`The macro id ${macroId} is out of range: it must be 0-${slots - 1}`);
    }
    if (!actions.length) continue;
    viewOf(table).setUint32(macroId * ENTRY_SIZE, table.length + blocks.length, true);
    blocks.push(...encodeBlock(actions));
  }
  const size = table.length + blocks.length;
  if (size > ADDRESS_SPACE) throw new RangeError(`The macros need ${size} of ${ADDRESS_SPACE} bytes`);
  await write(0, table, false);
  if (blocks.length) await write(table.length, Uint8Array.from(blocks), true);
}
