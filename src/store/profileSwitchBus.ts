import { until } from '@vueuse/core';
import { readonly, ref } from 'vue';

/** Raised around every profile switch; a finish follows each start, also when the switch failed. */
export type ProfileSwitchEvent =
  | {
      type: 'start';
      index: number;
      /** Changed on the device itself: nobody was asked about unsaved work. */
      isUnasked?: true;
    }
  | { type: 'finish'; index: number; success: boolean };

type Listener = (event: ProfileSwitchEvent) => void;
const listeners = new Set<Listener>();
const isSwitching = ref(false);

export const profileSwitchBus = {
  /** Whether a device is between two profiles; true and false already for the listeners of the event. */
  isSwitching: readonly(isSwitching),
  /** Waits until no device is between two profiles. */
  ended: () => until(isSwitching).toBe(false),
  /** Returns the function that unsubscribes. */
  on(listener: Listener) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  emit(event: ProfileSwitchEvent) {
    isSwitching.value = event.type === 'start';
    for (const listener of listeners) {
      try {
        listener(event);
      } catch (error) {
        // The others must hear of it: who paused at the start goes on at the finish.
        console.error(`A listener failed at the ${event.type} of a profile switch`, error);
      }
    }
  },
};
