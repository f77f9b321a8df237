import { t } from '@/i18n';

/** For whatever goes wrong with the libraries that this computer keeps. */
export function tellStoreFailure(error: unknown) {
  console.error('The animations on this computer could not be read or changed', error);
  $message.error(t('error'));
}
