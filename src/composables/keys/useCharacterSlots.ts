import { computed, ref, watch, type Ref } from 'vue';
import type { UserKey } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import { protocolState } from '@/composables/useProtocol';
import type { CharacterTab } from './useCharacters';

const FN_USAGE = 175;

interface CharacterSlotsOptions {
  /** Catalogue keys of the slots' labels. */
  labels: TextKey[];
  /** The slot that is current at the start. */
  start?: number;
  /** Which usages a slot takes; every one unless told. */
  accepts?: (slot: number, usage: number) => boolean;
  /** Puts an accepted usage into a slot. */
  take?: (slot: number, usage: number) => void;
}

/** A row of slots that are filled with keys from the character picker; each holds a key usage, 0 for none. */
export function useCharacterSlots(slots: Ref<number[]>, options: CharacterSlotsOptions) {
  const { labels, start = 0, accepts = () => true } = options;
  const current = ref(start);

  const offeredTo = (slot: number) => {
    const isOffered = ({ value }: { value: number }) => value !== FN_USAGE && accepts(slot, value);
    return {
      basicList: protocolState.basicList.value.filter(isOffered),
      extendList: protocolState.extendList.value.filter(isOffered),
    };
  };
  const offered = computed(() => offeredTo(current.value));

  /** The open tab of the picker. */
  const characterTab = ref<CharacterTab>('basic');
  watch(
    () => offered.value.basicList.length > 0,
    (hasBasic) => (characterTab.value = hasBasic ? 'basic' : 'extend'),
    { immediate: true },
  );

  /** Takes a clicked or dropped character; one that the slot isn't offered changes nothing. */
  function fill(slot: number, { page, value }: UserKey) {
    const { basicList, extendList } = offeredTo(slot);
    if (page !== 'KEYBOARD' || ![...basicList, ...extendList].some((row) => row.value === value)) return;
    if (options.take) options.take(slot, value!);
    else slots.value[slot] = value!;
  }

  return { labels, slots, current, offered, characterTab, fill };
}

export type CharacterSlots = ReturnType<typeof useCharacterSlots>;
