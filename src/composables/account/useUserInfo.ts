import { reactive, watch } from 'vue';
import { useRouter } from 'vue-router';
import { t } from '@/i18n';
import { changePassword, getMemberInfo } from '@/services/api/account';
import { hasApi } from '@/services/api/request';
import { currentDevice } from '@/store/deviceTable';
import {
  holdSession,
  isSignedIn,
  readToken,
  signIn,
  signOut,
  userInfo,
  type UserRecord,
} from '@/store/session';
import { filled, isPasswordLength, rule } from './rules';
import { useServiceWork } from './useServiceWork';

const refreshedFields = [
  'id',
  'user_id',
  'username',
  'nickname',
  'email',
  'mobile',
  'avatar',
  'headimgurl',
] as const;

/** Takes over what the service now says of the user; what it leaves empty stays. */
async function refreshUser() {
  if (!isSignedIn.value || !hasApi()) return;
  const isCurrent = holdSession();
  try {
    const { data } = await getMemberInfo();
    if (!data || !isCurrent()) return;
    const news = Object.fromEntries(
      refreshedFields.flatMap((field) => ((data[field] ?? '') === '' ? [] : [[field, data[field]]])),
    );
    const user = { ...userInfo.value, ...news } as UserRecord;
    if (data.token && data.token !== (await readToken())) {
      if (isCurrent()) await signIn({ ...user, token: data.token });
    } else if (isCurrent()) userInfo.value = user;
  } catch (error) {
    console.error("The account can't be refreshed", error);
  }
}

const both = ['blur', 'input'];
const emptyForm = () => ({ oldpassword: '', newpassword: '', renewpassword: '' });

/** The account of the signed-in user. Nobody stays here signed out. */
export function useUserInfo() {
  const router = useRouter();
  const passwordForm = reactive(emptyForm());
  const { isBusy: submitting, start } = useServiceWork();
  const passwordRules = {
    oldpassword: [filled('account_err5', both)],
    newpassword: [
      filled('account_err3', both),
      rule((value) => !value || isPasswordLength(value), 'account_err1', both),
      rule((value) => !isPasswordLength(value) || value !== passwordForm.oldpassword, 'account_err4', both),
    ],
    renewpassword: [
      filled('account_err3', both),
      rule((value) => !value || value === passwordForm.newpassword, 'account_err2', both),
    ],
  };

  function leave() {
    const entry = currentDevice.value;
    const offered = (entry?.keyboardConfig ?? entry?.mouseConfig)?.routesName ?? [];
    const known = (name: string) => router.hasRoute(name);
    const name = offered.includes('community') && known('community') ? 'community' : offered.find(known);
    void router.replace(name ? { name } : '/');
  }
  watch(isSignedIn, (isNow) => !isNow && leave(), { immediate: true });
  void refreshUser();

  const handleBack = () => void router.push({ name: 'community' });

  const handleChangePassword = () =>
    start(async (ask) => {
      const { oldpassword, newpassword: password, renewpassword: repassword } = passwordForm;
      const answer = await ask(async (signal) =>
        changePassword({ token: await readToken(), oldpassword, password, repassword }, signal),
      );
      if (!answer) return;
      Object.assign(passwordForm, emptyForm());
      $message.success(t('account_success'));
      await signOut();
    });

  return { userInfo, isSignedIn, passwordForm, passwordRules, submitting, handleBack, handleChangePassword };
}
