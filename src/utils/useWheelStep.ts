/*
 * Turns wheel events over an element into steps of a number in a ref. The options are read anew at
 * each event, so a ref or getter among them counts at once, without a new listener.
 */
import { useEventListener, type MaybeComputedElementRef, unrefElement } from '@vueuse/core';
import { Big } from 'big.js';
import { toValue, type MaybeRefOrGetter, type Ref } from 'vue';

export interface WheelStepOptions {
  min?: MaybeRefOrGetter<number>;
  max?: MaybeRefOrGetter<number>;
  step?: MaybeRefOrGetter<number>;
  reverse?: MaybeRefOrGetter<boolean>;
  preventDefault?: MaybeRefOrGetter<boolean>;
  disabled?: MaybeRefOrGetter<boolean>;
  onChange?: (value: number, previous: number) => void;
}

/** Lets the mouse wheel step a number while the pointer is over an element. */
export function useWheelStep(
  element: MaybeComputedElementRef,
  value: Ref<number>,
  options: WheelStepOptions = {},
) {
  function onWheel(event: WheelEvent) {
    if (toValue(options.preventDefault) ?? true) event.preventDefault();
    if (toValue(options.disabled)) return;
    const min = toValue(options.min) ?? 1;
    const max = toValue(options.max) ?? 100;
    const step = toValue(options.step) ?? 1;
    const previous = value.value;
    // A negative deltaY means up, unless reverse turns it around.
    const isUp = event.deltaY < 0 !== (toValue(options.reverse) ?? false);
    // Decimal arithmetic: 0.2 + 0.1 must give 0.3.
    let next = previous;
    // Only the limit ahead counts: from 35 with a maximum of 30, up does nothing and down gives
    // 34.
    if (isUp && previous < max) next = Math.min(Big(previous).plus(step).toNumber(), max);
    if (!isUp && previous > min) next = Math.max(Big(previous).minus(step).toNumber(), min);
    if (next === previous) return;
    value.value = next;
    options.onChange?.(next, previous);
  }
  // The browser ignores preventDefault in a passive listener.
  useEventListener(() => unrefElement(element) as HTMLElement | undefined, 'wheel', onWheel, {
    passive: false,
  });
}
