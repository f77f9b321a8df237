import { onScopeDispose, ref } from 'vue';
import { useEventListener } from '@vueuse/core';
import { ENTRY_SIZE, KEY_ACTION } from '@/protocol/macroMemory';
import type { MacroStep } from './deviceMacros';
import { clampDelay, keyOfEvent, MIN_DELAY_TIME, warnUnknownKey } from './macroSteps';
import type { MacroBudget } from './useMacroBudget';
import type { MacroSteps } from './useMacroSteps';

/** Records the computer's keyboard into the selected macro. No key that was pressed is left held. */
export function useMacroRecorder(
  { actionList, insertIndex, placeSteps }: MacroSteps,
  { checkMacroBudget }: MacroBudget,
) {
  const isRecording = ref(false);
  const intervalType = ref<'record' | 'no-record' | 'default'>('record');
  const defaultInterval = ref(10);

  /** The press steps of the keys that are down. */
  const held = new Map<number, MacroStep>();
  let lastStep: MacroStep | undefined;
  let lastEventTime = 0;

  function place(step: Pick<MacroStep, 'name' | 'value' | 'isPress'>, time: number) {
    const steps = actionList.value;
    const index = lastStep ? steps.indexOf(lastStep) + 1 || insertIndex() : insertIndex();
    // How long a step waits shows only when the next one happens.
    const previous = steps[index - 1];
    const isFollowed = previous && (previous === lastStep || !previous.isPress);
    if (intervalType.value === 'record' && isFollowed) previous.delay = clampDelay(time - lastEventTime);
    const delay = intervalType.value === 'default' ? clampDelay(defaultInterval.value) : MIN_DELAY_TIME;
    placeSteps(index, [{ ...step, text: '', delay, actionType: KEY_ACTION }]);
    lastStep = steps[index]!;
    lastEventTime = time;
    return lastStep;
  }

  function release(usage: number, time: number) {
    const press = held.get(usage);
    held.delete(usage);
    // The press may have been deleted meanwhile, or have left with its macro.
    if (press && actionList.value.includes(press)) {
      place({ name: press.name, value: usage, isPress: false }, time);
    }
  }

  function releaseAll() {
    for (const usage of held.keys()) release(usage, performance.now());
  }

  /** A field that the user went to while recording takes its keys itself. */
  const isTyping = ({ target }: Event) => target instanceof HTMLInputElement && !target.readOnly;

  function keepFromPage(event: Event) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  function onKeydown(event: KeyboardEvent) {
    if (!isRecording.value || isTyping(event)) return;
    keepFromPage(event);
    if (event.repeat) return;
    const key = keyOfEvent(event);
    if (!key) warnUnknownKey();
    if (!key || held.has(key.value)) return;
    // Room for this press, and for the release of every key that is then down.
    if (!checkMacroBudget(ENTRY_SIZE * (2 + held.size))) return;
    held.set(key.value, place({ ...key, isPress: true }, event.timeStamp));
  }

  function onKeyup(event: KeyboardEvent) {
    if (!isRecording.value || (isTyping(event) && held.size === 0)) return;
    keepFromPage(event);
    const key = keyOfEvent(event);
    if (key) release(key.value, event.timeStamp);
  }

  useEventListener(window, 'keydown', onKeydown, { capture: true });
  useEventListener(window, 'keyup', onKeyup, { capture: true });
  // Releases outside the window are never told.
  useEventListener(window, 'blur', releaseAll);

  function stopRecording() {
    if (!isRecording.value) return;
    releaseAll();
    isRecording.value = false;
    // Nothing follows the end of a macro.
    if (lastStep && lastStep === actionList.value.at(-1)) lastStep.delay = 0;
    lastStep = undefined;
  }

  function toggleRecording() {
    if (isRecording.value) {
      stopRecording();
      return;
    }
    // A field that still has the focus would take the keys.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    lastEventTime = performance.now();
    isRecording.value = true;
  }
  onScopeDispose(stopRecording);

  return { isRecording, intervalType, defaultInterval, toggleRecording, stopRecording };
}
