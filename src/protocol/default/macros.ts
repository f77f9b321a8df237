import { recordOfDevice } from '@/store/protocolStore';
import { macroSlots, readMacros, writeMacros } from '../macroMemory';
import type { MacroData } from '@/records/deviceRecord';
import { contentOf, transferPackets } from '../transport';
import { CMD } from './commands';
import { answerTimeout } from './records';

/** Reads all macros; their names are those that the computer knows. */
export async function getMacroData(device: HIDDevice): Promise<MacroData[]> {
  const record = recordOfDevice(device);
  const timeout = answerTimeout(record.info);
  const read = async (addrStart: number, contentSize: number) =>
    contentOf(
      await transferPackets(device, { cmd: CMD.GET_MACRO, addrStart, contentSize, timeout }),
      contentSize,
    );
  const macros = await readMacros(macroSlots.keyboard, read, record.storage.macroDataList);
  record.storage.macroDataList = macros;
  return macros;
}

/** Writes all macros anew: those missing from the list are gone. */
export async function setMacroData(device: HIDDevice, _config: unknown, macros: MacroData[]): Promise<true> {
  const record = recordOfDevice(device);
  const timeout = answerTimeout(record.info);
  await writeMacros(
    macroSlots.keyboard,
    (addrStart, data, isNeedLastPacketFlag) =>
      transferPackets(device, {
        cmd: CMD.SET_MACRO,
        addrStart,
        contentSize: data.length,
        data,
        isNeedLastPacketFlag,
        timeout,
      }),
    macros,
  );
  record.storage.macroDataList = macros;
  return true;
}
