/*
 * Checks what signing in and out leaves in localStorage, the key database and the refs. The tests
 * share the session module's state, so each starts from a sign-out.
 */
import { get } from 'idb-keyval';
import { beforeEach, expect, test } from 'vitest';
import { isSignedIn, readToken, signIn, signOut, userInfo } from './session';

const ada = {
  id: 7,
  username: 'ada',
  nickname: 'Ada',
  account: '',
  email: 'ada@example.org',
  mobile: '',
  avatar: '',
  headimgurl: '',
};

beforeEach(signOut);

test('the token is kept, but nowhere in the clear', async () => {
  await signIn({ ...ada, token: 'very-secret' });
  expect(await readToken()).toBe('very-secret');
  expect(JSON.stringify({ ...localStorage })).not.toContain('very-secret');
  const stored = await get<{ key: CryptoKey; token: ArrayBuffer }>('sessionToken');
  expect(stored?.key.extractable).toBe(false);
  expect(new TextDecoder().decode(stored?.token)).not.toContain('very-secret');
});

test('signing out while a sign-in is being stored leaves nobody signed in', async () => {
  // Not awaited: while the token is being sealed, the sign-out raises the generation, and the
  // check after sealing returns before anything is stored.
  const signingIn = signIn({ ...ada, token: 'late' });
  await signOut();
  await signingIn;
  expect(isSignedIn.value).toBe(false);
  expect(await readToken()).toBe('');
  expect(await get('sessionToken')).toBeUndefined();
});

test('a user whose token is lost is signed out', async () => {
  // Set without signIn, so the database holds no token; readToken gets an empty text and signs
  // out.
  userInfo.value = { ...ada };
  expect(await readToken()).toBe('');
  expect(isSignedIn.value).toBe(false);
});
