import { computed, ref, watch, type Ref } from 'vue';
import type { UserKey } from '@/records/deviceRecord';
import type { TextKey } from '@/locales/textKey';
import { deviceKeys } from './deviceKeys';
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
  /** Whether a slot that takes a dropped character is current from then on. */
  followsDrops?: boolean;
  /** Whether the next slot is current after a click. */
  movesOn?: boolean;
}

/** A row of slots that are filled with keys from the character picker; each holds a key usage, 0 for none. */
export function useCharacterSlots(slots: Ref<number[]>, options: CharacterSlotsOptions) {
  const { labels, start = 0, accepts = () => true } = options;
  const current = ref(start);

  const offeredTo = (slot: number) => {
    const isOffered = ({ value }: { value: number }) => value !== FN_USAGE && accepts(slot, value);
    return {
      basicList: deviceKeys.basicList.value.filter(isOffered),
      extendList: deviceKeys.extendList.value.filter(isOffered),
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

  /** A character that the slot isn't offered changes nothing. */
  function fill(slot: number, { page, value }: UserKey) {
    const { basicList, extendList } = offeredTo(slot);
    if (page !== 'KEYBOARD' || ![...basicList, ...extendList].some((row) => row.value === value))
      return false;
    if (options.take) options.take(slot, value!);
    else slots.value[slot] = value!;
    return true;
  }

  /** Takes a clicked character into the current slot. */
  function pick(character: UserKey) {
    if (fill(current.value, character) && options.movesOn)
      current.value = Math.min(current.value + 1, slots.value.length - 1);
  }

  function drop(slot: number, character: UserKey) {
    if (fill(slot, character) && options.followsDrops) current.value = slot;
  }

  return { labels, slots, current, offered, characterTab, pick, drop };
}

export type CharacterSlots = ReturnType<typeof useCharacterSlots>;
