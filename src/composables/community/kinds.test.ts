import { expect, test } from 'vitest';
import type { KeyboardConfig } from '@/config/deviceConfig';
import { gif } from './gif';

const config = { keyList: [[{ value: 0 }, { value: 1 }]] } as unknown as KeyboardConfig;
const whole = {
  gifId: '3f1c6e2a-9d1b-4a53-8a8e-0d6b5f1c2e33',
  name: 'Wave',
  speed: 90,
  data: ['#fff', '#102030'],
};

test('what others shared is taken whole or not at all', () => {
  expect(gif.read(whole, '9', config)).toEqual(whole);
  const spoiled = [
    { data: ['#fff'] },
    { data: [] },
    { data: ['#fff', 'url(//x)'] },
    { speed: 0 },
    { speed: '90' },
    { name: { text: 1 } },
  ];
  for (const part of spoiled) expect(gif.read({ ...whole, ...part }, '9', config)).toBeUndefined();
});

test("an id that could name another library's things is replaced, always by the same", () => {
  for (const gifId of ['../x', 'a_b', 5, undefined])
    expect(gif.read({ ...whole, gifId }, '9', config)?.gifId).toBe('00000000-0000-4000-8000-000000000009');
});
