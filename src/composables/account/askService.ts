import { ref } from 'vue';
import { t } from '@/i18n';
import type { TextKey } from '@/locales/textKey';
import { getMemberInfo } from '@/services/api/account';
import type { ApiAnswer } from '@/services/api/request';
import { StatusError } from '@/services/http';
import { holdSession, isSignedIn, signOut } from '@/store/session';

/** Whether a user is asked to sign in, on whichever page has the dialog. */
export const showLoginModal = ref(false);

const isRefusal = (error: unknown) => error instanceof StatusError && error.status === 401;

/** Signs out a user whom the service no longer knows, and asks for signing in anew. Tells whether it did. */
async function renewExpiredSignIn() {
  if (!isSignedIn.value) return false;
  const isCurrent = holdSession();
  const isKnown = await getMemberInfo().then(
    ({ code }) => code === 1,
    (error: unknown) => !isRefusal(error),
  );
  if (isKnown || !isCurrent()) return false;
  await signOut();
  $message.warning(t('no_login'));
  showLoginModal.value = true;
  return true;
}

/**
 * What the maker's service answers to a request. When it refuses or can't be reached the user is told, in its own words
 * if it has any, and there is no answer. Once `signal` gave the request up it throws, and nobody is told.
 */
export async function askService<T>(
  request: () => Promise<ApiAnswer<T>>,
  failure: TextKey = 'error',
  signal?: AbortSignal,
): Promise<ApiAnswer<T> | undefined> {
  const outcome = await request().catch((error: unknown) => ({ error }));
  signal?.throwIfAborted();
  if ('error' in outcome) console.error('The web service gave no answer', outcome.error);
  else if (outcome.code === 1) return outcome;
  const isRefused = !('error' in outcome) || isRefusal(outcome.error);
  if (isRefused && (await renewExpiredSignIn())) return undefined;
  signal?.throwIfAborted();
  $message.error(('msg' in outcome && outcome.msg) || t(failure));
  return undefined;
}
