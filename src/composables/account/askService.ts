import { t } from '@/i18n';
import type { TextKey } from '@/locales/textKey';
import type { ApiAnswer } from '@/services/api/request';

/**
 * What the maker's service answers to a request. When it refuses or can't be reached the user is told,
 * in its own words if it has any, and there is no answer.
 */
export async function askService<T>(
  request: () => Promise<ApiAnswer<T>>,
  failure: TextKey = 'error',
): Promise<ApiAnswer<T> | undefined> {
  try {
    const answer = await request();
    if (answer.code === 1) return answer;
    $message.error(answer.msg || t(failure));
  } catch (error) {
    console.error('The web service gave no answer', error);
    $message.error(t(failure));
  }
  return undefined;
}
