/*
 * Keeps the top and bottom dead zones of the keyboard as two writable values and a switch that is
 * on while either is above 0. Every write goes through one pending change, which is shown at once
 * and sent in turn as part of the whole game mode record.
 */
import { computed, ref } from 'vue';
import { usePendingChange } from '@/composables/usePendingChange';
import { sendReport } from '@/protocol/sendReport';
import { inTurn } from '@/store/changeQueue';
import type { HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';

/** In millimetres. */
export const deadZoneLimits = { min: 0, max: 0.5, step: 0.01 };
const INITIAL = 0.3;

interface DeadZones {
  topDeadZone: number;
  bottomDeadZone: number;
}

/** Travel at the top and at the bottom of every key in which nothing happens. */
export function useDeadZone({ deviceId, record, keyboardConfig }: HeldDevice) {
  const hasEndurance = Boolean(keyboardConfig?.settingsConfig?.enduranceConfig?.length);

  const { pending, change } = usePendingChange<DeadZones>((zones) =>
    inTurn(async () => {
      // Read when the task runs, not when a slider moved, so the other fields go out as they stand
      // then.
      const stored = record.value.gameModeInfo;
      if (!stored) return false;
      const powerMode = hasEndurance ? stored.powerMode : 0;
      return sendReport('setGameMode', deviceId, plainCopy({ ...stored, ...zones, powerMode }));
    }),
  );

  const zones = computed<DeadZones>(() => {
    // A pending change wins over the record, so a slider doesn't jump back while its value is
    // being sent.
    const { topDeadZone = 0, bottomDeadZone = 0 } = pending.value ?? record.value.gameModeInfo ?? {};
    return { topDeadZone, bottomDeadZone };
  });
  /** The controls stay while a slider passes 0. */
  const isAdjusting = ref(false);
  const isOpenDeadZone = computed(
    () => isAdjusting.value || zones.value.topDeadZone > 0 || zones.value.bottomDeadZone > 0,
  );

  function handleTriggerDeadZone(isOn: boolean) {
    isAdjusting.value = false;
    const { topDeadZone, bottomDeadZone } = zones.value;
    // Only a zone at 0 gets the initial value: 0 and 0.2 become 0.3 and 0.2.
    change({
      topDeadZone: isOn ? topDeadZone || INITIAL : 0,
      bottomDeadZone: isOn ? bottomDeadZone || INITIAL : 0,
    });
  }

  const zone = (field: keyof DeadZones) =>
    computed({
      get: () => zones.value[field],
      set(value) {
        isAdjusting.value = true;
        change({ ...zones.value, [field]: value });
      },
    });

  return {
    isOpenDeadZone,
    topDeadZone: zone('topDeadZone'),
    bottomDeadZone: zone('bottomDeadZone'),
    handleTriggerDeadZone,
  };
}

export type DeadZone = ReturnType<typeof useDeadZone>;
