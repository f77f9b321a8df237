import { computed, ref } from 'vue';
import { inTurn } from '@/store/changeQueue';
import { isDepthKey } from '@/composables/keys/travelRecords';
import { writeOrUndo } from '@/composables/keys/writeOrUndo';
import type { TravelMode } from '@/config/deviceConfig';
import { orTell } from '@/devices/orTell';
import { t } from '@/i18n';
import type { Command } from '@/protocol/operations';
import type { GameModeInfo, TravelRecord } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import type { HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { CUSTOM_MODE, modeListOf, tableOfMode, tableOfUser } from './travelModes';

/** Modes that set the travel of the whole keyboard at once; the keyboard remembers which one is active. */
export function useTravelModes({ deviceId, record, keyboardConfig }: HeldDevice) {
  const modeList = modeListOf(keyboardConfig?.performanceConfig);

  const modeNameOf = (settings?: GameModeInfo) => modeList[settings?.officeMode ?? 0]?.name || CUSTOM_MODE;
  const currentModeName = computed(() => modeNameOf(record.value.gameModeInfo));
  const isCustomMode = computed(() => currentModeName.value === CUSTOM_MODE);
  const isChangingMode = ref(false);

  /** The user's own table comes back when the user returns to the custom mode. */
  function rememberOwnTable(table: TravelRecord[]) {
    if (isCustomMode.value)
      record.value.magneticAxisRTConfig = { currentModeName: CUSTOM_MODE, customModeRT: plainCopy(table) };
  }

  /** A keyboard in the custom mode holds the user's own table: all of it must be there before the mode is. */
  function writesOf(settings: GameModeInfo, table: TravelRecord[]): Command[] {
    const writeMode: Command = ['setGameMode', plainCopy(settings)];
    const writeTable: Command = ['setMagneticAxisRT', plainCopy(table)];
    return modeNameOf(settings) === CUSTOM_MODE ? [writeTable, writeMode] : [writeMode, writeTable];
  }

  async function apply(mode: TravelMode) {
    const { magneticAxisRT: table, keyList } = record.value;
    if (!table) return false;
    const own = isCustomMode.value ? table : (record.value.magneticAxisRTConfig?.customModeRT ?? table);
    const depthKeys = new Set(keyList.flat().flatMap((key) => (isDepthKey(key) ? key.value : [])));
    const next =
      mode.name === CUSTOM_MODE ? tableOfUser(own, table, depthKeys) : tableOfMode(table, mode, depthKeys);

    if (!record.value.gameModeInfo) await sendReport('getGameMode', deviceId);
    const before = record.value.gameModeInfo;
    if (!before) return false;
    const officeMode = Math.max(modeList.indexOf(mode), 0);
    // Whatever cuts the change off, the user's own table is safe on the computer.
    const customModeRT = plainCopy(own);
    record.value.magneticAxisRTConfig = { currentModeName: currentModeName.value, customModeRT };
    const isWritten = await orTell(
      deviceId,
      () => writeOrUndo(deviceId, writesOf({ ...before, officeMode }, next), writesOf(before, table)),
      () => $message.error(t('screen_text14')),
    );
    if (isWritten) record.value.magneticAxisRTConfig = { currentModeName: mode.name, customModeRT };
    return isWritten;
  }

  async function changeMode(mode: TravelMode) {
    isChangingMode.value = true;
    try {
      return await inTurn(() => apply(mode));
    } finally {
      isChangingMode.value = false;
    }
  }

  return { modeList, currentModeName, isCustomMode, isChangingMode, rememberOwnTable, changeMode };
}
