import { computed, ref } from 'vue';
import { inTurn } from '@/store/changeQueue';
import { isDepthKey } from '@/composables/keys/travelRecords';
import type { TravelMode } from '@/config/deviceConfig';
import type { TravelRecord } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import type { HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';
import { CUSTOM_MODE, modeListOf, tableOfMode, tableOfUser } from './travelModes';

/** Modes that set the travel of the whole keyboard at once; the keyboard remembers which one is active. */
export function useTravelModes({ deviceId, record, keyboardConfig }: HeldDevice) {
  const modeList = modeListOf(keyboardConfig?.performanceConfig);

  const currentModeName = computed(
    () => modeList[record.value.gameModeInfo?.officeMode ?? 0]?.name || CUSTOM_MODE,
  );
  const isCustomMode = computed(() => currentModeName.value === CUSTOM_MODE);
  const isChangingMode = ref(false);

  /** The user's own table comes back when the user returns to the custom mode. */
  function rememberOwnTable(table: TravelRecord[]) {
    if (isCustomMode.value)
      record.value.magneticAxisRTConfig = { currentModeName: CUSTOM_MODE, customModeRT: plainCopy(table) };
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
    if (!(await sendReport('setGameMode', deviceId, plainCopy({ ...before, officeMode })))) return false;
    if (!(await sendReport('setMagneticAxisRT', deviceId, plainCopy(next)))) {
      await sendReport('setGameMode', deviceId, before);
      return false;
    }
    record.value.magneticAxisRTConfig = { currentModeName: mode.name, customModeRT: plainCopy(own) };
    return true;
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
