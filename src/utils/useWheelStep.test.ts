/*
 * Sends one wheel event per row to an element and compares the number, the reported changes and
 * the event afterwards. The listener is set up in an effect scope, which stands in for a
 * component: stopping it ends the listening.
 */
import { effectScope, nextTick, ref } from 'vue';
import { expect, it } from 'vitest';
import { useWheelStep, type WheelStepOptions } from './useWheelStep';

it.each<[string, number, number, WheelStepOptions, number]>([
  ['stays at its maximum', 30, -1, { max: 30 }, 30],
  ['comes back from beyond its maximum', 35, 1, { max: 30 }, 34],
  ['steps decimals exactly', 0.2, -1, { min: 0, step: 0.1 }, 0.3],
  ['stops at its limit when a step leads beyond', 3, 1, { min: 1, step: 5 }, 1],
  ['turns around', 5, -1, { reverse: true }, 4],
  ['rests while disabled', 5, -1, { disabled: true }, 5],
])('%s', async (_, start, deltaY, options, end) => {
  const element = document.createElement('div');
  const value = ref(start);
  const changes: number[] = [];
  const scope = effectScope();
  scope.run(() => useWheelStep(ref(element), value, { ...options, onChange: (next) => changes.push(next) }));
  await nextTick();
  const event = new WheelEvent('wheel', { deltaY, cancelable: true });
  element.dispatchEvent(event);
  scope.stop();
  expect(value.value).toBe(end);
  // A row that ends where it began expects no report at all.
  expect(changes).toEqual(end === start ? [] : [end]);
  // Holds for the disabled row, too.
  expect(event.defaultPrevented).toBe(true);
});
