/** Raised around every profile switch; a finish follows each start, also when the switch failed. */
export type ProfileSwitchEvent =
  { type: 'start'; index: number } | { type: 'finish'; index: number; success: boolean };

type Listener = (event: ProfileSwitchEvent) => void;
const listeners = new Set<Listener>();

export const profileSwitchBus = {
  /** Returns the function that unsubscribes. */
  on(listener: Listener) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  emit(event: ProfileSwitchEvent) {
    for (const listener of listeners) listener(event);
  },
};
