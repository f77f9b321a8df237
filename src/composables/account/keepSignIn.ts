import { t } from '@/i18n';
import type { SignedInUser } from '@/services/api/account';
import { signIn } from '@/store/session';

/** Signs a user in and says so; false, and told, when it can't be kept. */
export async function keepSignIn(user: SignedInUser): Promise<boolean> {
  try {
    await signIn(user);
  } catch (error) {
    console.error("The sign-in can't be kept", error);
    $message.error(t('error'));
    return false;
  }
  $message.success(t('login_tips1'));
  return true;
}
