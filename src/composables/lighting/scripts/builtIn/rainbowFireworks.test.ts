/*
 * Runs the fireworks for 600 frames of 16 ms with the densest settings, so that bursts meet the
 * spark limit.
 */
import { expect, test } from 'vitest';
import { defaultValuesOf } from '../preset';
import { rainbowFireworks } from './rainbowFireworks';

test('the sky never holds more than 600 sparks, and rockets vanish all the same', () => {
  // Every read yields a function that does nothing and every write is accepted, so no real canvas
  // is needed.
  const canvas2d = new Proxy({}, { get: () => () => undefined, set: () => true });
  const state = { sky: canvas2d, rockets: [] as unknown[], sparks: [] as unknown[], sinceLaunch: 0 };
  const values = { ...defaultValuesOf(rainbowFireworks), particleCount: 300, fireworkInterval: 100 };
  // eslint-disable-next-line no-eval -- as the sandbox gets it: a text that needs nothing from its file
  const { render } = (0, eval)(`({ ${rainbowFireworks.render.body} })`) as Record<string, Function>;
  let most = 0;
  for (let frame = 0; frame < 600; frame++) {
    render!({ canvas2d, width: 800, height: 480 }, state, { deltaTime: 16, elapsedTime: frame * 16 }, values);
    most = Math.max(most, state.sparks.length);
    expect(state.rockets.length).toBeLessThan(15);
  }
  // Two bursts of 300 fill the limit exactly.
  expect(most).toBe(600);
});
