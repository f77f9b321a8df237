import { del, get, set } from 'idb-keyval';
import { computed } from 'vue';
import { usePersistedRef } from './persisted';

/** Who is signed in to the maker's service. The token isn't among it: it is kept apart, encrypted. */
export interface UserRecord {
  id?: number | string | null | undefined;
  user_id?: number | string | null | undefined;
  username: string;
  nickname: string;
  account: string;
  email: string;
  mobile: string;
  avatar: string;
  headimgurl: string;
}

const TOKEN_KEY = 'sessionToken';

/** The key can't be exported: what a copy of the database holds is of no use without this browser profile. */
interface SealedToken {
  key: CryptoKey;
  iv: Uint8Array<ArrayBuffer>;
  token: ArrayBuffer;
}

export const userInfo = usePersistedRef<Partial<UserRecord>>('userInfo', {});
export const userName = computed(
  () => userInfo.value.nickname || userInfo.value.username || userInfo.value.account || '',
);
export const isSignedIn = computed(() => Object.keys(userInfo.value).length > 0);

let token: Promise<string> | undefined;
/** Raised by every sign-in and sign-out, so that an answer to a question from before changes nothing. */
let generation = 0;

async function seal(text: string) {
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text));
  return { key, iv, token: sealed } satisfies SealedToken;
}

async function unseal(): Promise<string> {
  const stored = await get<SealedToken>(TOKEN_KEY);
  if (!stored) return '';
  const { key, iv, token: sealed } = stored;
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, sealed));
}

/** The token that signs requests; empty when nobody is signed in. A user whose token is lost is signed out. */
export async function readToken(): Promise<string> {
  if (!isSignedIn.value) return '';
  token ??= unseal().catch((error: unknown) => {
    console.error("The stored sign-in can't be read", error);
    return '';
  });
  const text = await token;
  if (!text && isSignedIn.value) await signOut();
  return text;
}

/** Tells whether the session is still the one in which this was called. */
export function holdSession() {
  const held = generation;
  return () => held === generation;
}

/** Keeps the user, unless the token can't be stored. */
export async function signIn({ token: text, ...user }: UserRecord & { token: string }) {
  generation += 1;
  const isCurrent = holdSession();
  const sealed = await seal(text);
  if (!isCurrent()) return;
  await set(TOKEN_KEY, sealed);
  if (!isCurrent()) return void (await del(TOKEN_KEY));
  token = Promise.resolve(text);
  userInfo.value = user;
}

export async function signOut() {
  generation += 1;
  token = undefined;
  userInfo.value = {};
  await del(TOKEN_KEY);
}
