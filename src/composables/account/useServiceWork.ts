import { watch } from 'vue';
import { useLongWork } from '@/composables/animations/useLongWork';
import type { TextKey } from '@/locales/textKey';
import type { ApiAnswer } from '@/services/api/request';
import { isSignedIn } from '@/store/session';
import { askService } from './askService';

type Ask = <T>(
  request: (signal: AbortSignal) => Promise<ApiAnswer<T>>,
  failure?: TextKey,
) => Promise<ApiAnswer<T> | undefined>;

/**
 * Work with the maker's service that belongs to a dialog or page, and to the user who began it. Once it is cancelled or
 * the user has changed, it ends at the question that is being asked, whatever the answer.
 */
export function useServiceWork() {
  const { isBusy, run, cancel } = useLongWork();
  watch(isSignedIn, cancel, { flush: 'sync' });

  /** A second press meanwhile does nothing. */
  const start = async (work: (ask: Ask) => Promise<void>) => {
    if (isBusy.value) return;
    await run((signal) => work((request, failure) => askService(() => request(signal), failure, signal)));
  };
  return { isBusy, start, cancel };
}
