/*
 * Runs the shared composable inside an effect scope, on a keyboard opened by a helper and with the
 * companion service mocked. One test follows edits into the record and back out of it, another
 * fills the list up to its limit, and the last compares the state before and after an answer.
 * `open` sets the mocked answer before the composable starts its stream.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { getAudioAmplitude } from '@/services/companion';
import { openKeyboard } from '../../../../tests/openKeyboard';
import { useLighting } from '../useLighting';
import { createMusicDiyShape } from './musicDiyShape';
import { useMusicDiy } from './useMusicDiy';

vi.mock('@/services/companion');

async function open() {
  vi.mocked(getAudioAmplitude).mockResolvedValue({ amplitude: 900, low: 0, mid: 0, high: 0 });
  const { record } = await openKeyboard(undefined, { musicConfig: { version: 2, isEnableMusicDiy: true } });
  const scope = effectScope();
  // The composable is shared and lives until the last scope that uses it stops, so without this
  // the next test would get the old state.
  onTestFinished(() => scope.stop());
  return { record, diy: scope.run(() => useMusicDiy(useLighting()))! };
}

test('shapes are kept in the record, and shown from there', async () => {
  const { record, diy } = await open();
  const ids = () => diy.shapes.value.map(({ id }) => id);
  expect(ids()).toEqual(['default-bar']);
  diy.removeShape('default-bar');
  expect(ids()).toEqual(['default-bar']);

  diy.addShape('circle');
  const circle = diy.selectedShape.value!;
  diy.updateShapeTransform(circle.id, { x: 0.2 });
  diy.updateShape(circle.id, { colorMode: 'single', color: '#00ff00' });
  const moved = {
    ...circle,
    colorMode: 'single',
    color: '#00ff00',
    transform: { ...circle.transform, x: 0.2 },
  };
  // Index 1, since `addShape` appends to the list that already holds the default bar.
  expect(record.value.musicDiyConfig?.shapes[1]).toEqual(moved);

  diy.resetShape(circle.id);
  expect(diy.selectedShape.value).toEqual(circle);
  diy.addShape('line');
  diy.removeShape(circle.id);
  // The list was bar, circle, line: removing index 1 selects index 0.
  expect(diy.selectedShapeId.value).toBe('default-bar');

  // As another profile brings it.
  record.value = { ...record.value, musicDiyConfig: { shapes: [createMusicDiyShape('rect', 'other')] } };
  // No tick is awaited, because the watcher that corrects the selection runs synchronously.
  expect(ids()).toEqual(['other']);
  expect(diy.selectedShapeId.value).toBe('other');
});

test('more than twenty shapes are refused with a word', async () => {
  const warning = vi.fn();
  vi.stubGlobal('$message', { warning });
  const { diy } = await open();
  // One shape is there from the start, so 19 calls fill the list to 20.
  for (let count = 1; count < 20; count++) diy.addShape('bar');
  expect(warning).not.toHaveBeenCalled();
  diy.addShape('bar');
  expect(warning).toHaveBeenCalledOnce();
  expect(diy.shapes.value).toHaveLength(20);
});

test('the music counts as heard from the first answer on', async () => {
  const { diy } = await open();
  let answer: ((sound: { amplitude: number }) => void) | undefined;
  vi.mocked(getAudioAmplitude).mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await vi.waitFor(() => expect(answer).toBeDefined());
  expect(diy.isHeard.value).toBe(false);
  answer!({ amplitude: 900 });
  await vi.waitFor(() => expect(diy.isHeard.value).toBe(true));
});
