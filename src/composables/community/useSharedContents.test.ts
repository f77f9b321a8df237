/*
 * Runs the loader of shared contents against a stubbed `fetch`, which notes each address in
 * `asked` and answers by the last part of its path. Each test opens the loader in an effect scope
 * of its own, because the loader gives up its list when its scope ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, shallowReactive, type EffectScope } from 'vue';
import { build } from '@/config/build';
import { quietConsole } from '../../../tests/openKeyboard';
import type { CommunityKind, SharingKeyboard } from './kind';
import { useSharedContents, type CommunityRow } from './useSharedContents';

const FILES = 'https://files.example';
const MAX_BYTES = 100;
/**
 * Takes content as it comes, so the address, the answer and its size decide the outcome.
 */
const kind = { maxBytes: () => MAX_BYTES, read: (content: unknown) => content } as unknown as CommunityKind;
const row = (path: string, address = `${FILES}/${path}`) =>
  shallowReactive({ id: path, file_json: [address] } as CommunityRow);

const asked: string[] = [];
let answers: Record<string, () => Promise<Response> | Response>;
let scope: EffectScope;

beforeEach(() => {
  quietConsole();
  build.sharedFileUrls = [FILES];
  asked.length = 0;
  answers = { hangs: () => new Promise(() => {}), down: () => new Response(null, { status: 503 }) };
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    return answers[address.split('/').at(-1)!]?.() ?? Response.json('fine');
  });
  scope = effectScope();
});
afterEach(() => {
  scope.stop();
  build.sharedFileUrls = [];
});
const open = () => scope.run(() => useSharedContents({} as SharingKeyboard))!;

test('a file that hangs or fails holds up no other, and a failed one can be tried again', async () => {
  const { load, loadAll } = open();
  const rows = ['hangs', 'down', 'a', 'b', 'c', 'd', 'e'].map((path) => row(path));
  // Not awaited: the first row never settles, so neither would this promise.
  void loadAll(rows, kind, true);
  // One of the four loaders stays with `hangs`; the other three work through the remaining rows,
  // so the last one still gets its content.
  await vi.waitUntil(() => rows.at(-1)!.content === 'fine');
  expect(rows.map(({ content, trouble }) => content ?? trouble)).toEqual([
    undefined,
    'missing',
    ...Array(5).fill('fine'),
  ]);
  // With its entry gone, `down` falls back to the default answer.
  delete answers.down;
  await load(rows[1]!, kind);
  expect(rows[1]).toMatchObject({ content: 'fine', trouble: undefined });
});

test.each([
  'http://127.0.0.1:9191/api/keyboard/musiceffect/close/',
  'http://localhost/a',
  'https://elsewhere.example/a',
  '/api/fileinfo/give',
  'http://[',
  '',
])('nothing is asked at "%s", where no shared files live', async (address) => {
  const { load } = open();
  const item = row('a', address);
  await load(item, kind);
  expect([item.trouble, asked]).toEqual(['broken', []]);
});

test('a file larger than the keyboard can take is left before its end', async () => {
  const { load } = open();
  // The stream has no end. Its second chunk makes 120 bytes and so passes the limit of 100.
  const pull = vi.fn((controller: ReadableStreamDefaultController) => controller.enqueue(new Uint8Array(60)));
  answers.endless = () => new Response(new ReadableStream({ pull }));
  const item = row('endless');
  await load(item, kind);
  expect(item.trouble).toBe('broken');
  // A stream may be pulled a little ahead of its reader, so a few calls beyond the two needed are
  // allowed.
  expect(pull.mock.calls.length).toBeLessThan(5);
});
