/*
 * Gives the shared whole-macro routines access to the keyboard's own macro memory. Both exports
 * build the same small read and write adapter and leave table, blocks and names to those routines.
 */
import type { MacroData } from '@/records/deviceRecord';
import { recordOfDevice } from '@/store/protocolStore';
import { macroSlots } from '../macroMemory';
import { contentOf, transferPackets } from '../transport';
import { readWholeMacros, replaceMacros } from '../wholeMacros';
import { CMD } from './commands';
import { answerTimeout } from './records';

/**
 * Built anew for each operation, so the timeout follows what the record says at that moment.
 */
function memoryOf(device: HIDDevice) {
  const timeout = answerTimeout(recordOfDevice(device).info);
  return {
    slots: macroSlots.keyboard,
    read: async (addrStart: number, contentSize: number, maxRetries?: number) =>
      contentOf(
        await transferPackets(device, { cmd: CMD.GET_MACRO, addrStart, contentSize, timeout, maxRetries }),
        contentSize,
      ),
    // One whole write spans several transfers, so the caller decides which of them carries the end
    // mark.
    write: (addrStart: number, data: Uint8Array, isNeedLastPacketFlag: boolean) =>
      transferPackets(device, {
        cmd: CMD.SET_MACRO,
        addrStart,
        contentSize: data.length,
        data,
        isNeedLastPacketFlag,
        timeout,
      }),
  };
}

/** Reads all macros; their names are those that the computer knows. */
export const getMacroData = (device: HIDDevice) => readWholeMacros(device, memoryOf(device));

/** Writes all macros anew: those missing from the list are gone. */
export const setMacroData = (device: HIDDevice, _config: unknown, macros: MacroData[]) =>
  replaceMacros(device, memoryOf(device), macros);
