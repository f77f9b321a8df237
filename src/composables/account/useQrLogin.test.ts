import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick, ref, type EffectScope } from 'vue';
import { build } from '@/config/build';
import { isSignedIn, signOut } from '@/store/session';
import { quietConsole } from '../../../tests/openKeyboard';
import { useQrLogin } from './useQrLogin';

const user = { token: 'secret', username: 'ada' };
const answers: Record<string, unknown> = {
  '/api/supplier/index': { list: [{ id: 5, userename: 'kavri' }] },
  '/api/common/wechat': {
    uuid: 'one',
    appid: 'app',
    redirect_uri: encodeURIComponent('https://maker.example/done'),
  },
};
const asked: string[] = [];
let scope: EffectScope;

beforeEach(async () => {
  await signOut();
  asked.length = 0;
  Object.assign(build, { apiUrl: 'https://maker.example', qrLoginUrl: 'https://codes.example/show' });
  answers['/api/common/login'] = null;
  vi.stubGlobal('$message', { success: vi.fn(), error: vi.fn() });
  vi.stubGlobal('fetch', async (url: string) => {
    const { pathname } = new URL(url);
    asked.push(pathname);
    return Response.json({ code: 1, msg: '', data: answers[pathname] });
  });
  scope = effectScope();
});
afterEach(() => {
  scope.stop();
  Object.assign(build, { apiUrl: '', qrLoginUrl: '' });
  vi.unstubAllGlobals();
});

const tell = (origin: string, uuid: string) =>
  window.dispatchEvent(new MessageEvent('message', { origin, data: { uuid } }));
const polls = () => asked.filter((path) => path === '/api/common/login').length;

async function open() {
  const isShown = ref(true);
  const onSignedIn = vi.fn();
  const { frameUrl } = scope.run(() => useQrLogin(isShown, onSignedIn))!;
  await vi.waitUntil(() => frameUrl.value !== '');
  return { isShown, onSignedIn, frameUrl };
}

test('only the page that the code leads to can say that it was confirmed', async () => {
  const { onSignedIn, frameUrl } = await open();
  expect(frameUrl.value).toBe(
    'https://codes.example/show?appid=app&redirect_uri=https%3A%2F%2Fmaker.example%2Fdone&self_redirect=true',
  );
  answers['/api/common/login'] = { info: user };
  tell('https://elsewhere.example', 'one');
  tell('https://maker.example', 'another');
  await nextTick();
  expect(polls()).toBe(0);

  tell('https://maker.example', 'one');
  await vi.waitUntil(() => onSignedIn.mock.calls.length === 1);
  expect(isSignedIn.value).toBe(true);
});

test('an answer that comes after the code was closed signs nobody in', async () => {
  const { isShown, onSignedIn } = await open();
  answers['/api/common/login'] = { info: user };
  tell('https://maker.example', 'one');
  isShown.value = false;
  await vi.waitUntil(() => polls() === 1);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(onSignedIn).not.toHaveBeenCalled();
  expect(isSignedIn.value).toBe(false);
});

test('a code that leads to a page which can not be shown is no code, and the user is told', async () => {
  const leadTo = (redirect_uri: string) =>
    Object.assign(answers['/api/common/wechat'] as object, { redirect_uri });
  leadTo('https://way.example/back');
  quietConsole();
  const { frameUrl } = scope.run(() => useQrLogin(ref(true), vi.fn()))!;
  await vi.waitUntil(() => vi.mocked($message.error).mock.calls.length === 1);
  expect(frameUrl.value).toBe('');
  build.qrReturnUrl = 'https://way.example/';
  await open();
  build.qrReturnUrl = '';
  leadTo('https://maker.example/done');
});
