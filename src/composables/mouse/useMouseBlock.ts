import { computed, type Ref } from 'vue';
import { usePendingChange } from '@/composables/usePendingChange';
import type { MouseStorage } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { holdDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';

type Field = 'gameModeInfo' | 'mouseLedEffect';
type BlockOf<F extends Field> = NonNullable<MouseStorage[F]>;

const senders: { [F in Field]: (deviceId: string, block: BlockOf<F>) => Promise<boolean> } = {
  gameModeInfo: (deviceId, settings) => sendReport('setGameMode', deviceId, settings),
  mouseLedEffect: (deviceId, lights) => sendReport('setLEDEffect', deviceId, lights),
};

/**
 * One block of a mouse's settings as its controls show it: what the mouse holds, under the changes that are on
 * their way. A refused change falls away, and the control shows again what the mouse holds.
 */
export function useMouseBlock<F extends Field>(field: F) {
  type Block = BlockOf<F>;
  const { deviceId, ...device } = holdDevice();
  const record = device.record as unknown as Ref<MouseStorage>;
  const stored = computed(() => record.value[field] as Block | undefined);
  const { pending, ...changes } = usePendingChange<Partial<Block>>(async (fields) =>
    stored.value ? senders[field](deviceId, { ...plainCopy(stored.value), ...fields }) : false,
  );
  const block = computed<Block | undefined>(
    () => stored.value && { ...plainCopy(stored.value), ...pending.value },
  );

  /** Changes some fields and writes the block: at once, or when the changes come to rest. */
  function change(fields: Partial<Block>, when: 'now' | 'soon' = 'now') {
    if (stored.value) changes.change({ ...pending.value, ...fields }, when);
  }

  return { record, block, change, isWriting: changes.isBusy };
}
