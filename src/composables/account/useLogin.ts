import { useIntervalFn } from '@vueuse/core';
import { reactive, ref } from 'vue';
import { t } from '@/i18n';
import { retrievePassword, sendEmailCode, userLogin, userRegister } from '@/services/api/account';
import { keepSignIn } from './keepSignIn';
import { filled, isEmail, isPasswordLength, rule } from './rules';
import { loadSupplier } from './supplier';
import { useServiceWork } from './useServiceWork';

type LoginTab = 'login' | 'wechatLogin' | 'register' | 'forgetPassword';

const RESEND_SECONDS = 60;
const emailRules = [filled('login_tips3'), rule(isEmail, 'login_tips4')];
const passwordRules = [filled('login_tips8'), rule(isPasswordLength, 'login_tips6')];

function useSignIn(onSignedIn: () => void) {
  const { isBusy, start, cancel } = useServiceWork();
  const form = reactive({ account: '', password: '' });
  const rules = { account: emailRules, password: passwordRules };

  const submit = () =>
    start(async (ask) => {
      const answer = await ask((signal) => userLogin({ ...form }, signal));
      if (!answer?.data || !(await keepSignIn(answer.data.userinfo))) return;
      form.account = '';
      onSignedIn();
    });
  function leave() {
    cancel();
    form.password = '';
  }
  return { form, rules, isBusy, submit, leave };
}

const emptyRegistration = () => ({ username: '', email: '', password: '', repassword: '' });

function useRegistration(onRegistered: () => void) {
  const { isBusy, start, cancel } = useServiceWork();
  const form = reactive(emptyRegistration());
  const rules = {
    username: [filled('login_tips5')],
    email: emailRules,
    password: passwordRules,
    repassword: [
      filled('login_tips8'),
      rule((value) => value === form.password, 'login_tips7', ['blur', 'input']),
    ],
  };

  const submit = () =>
    start(async (ask) => {
      const answer = await ask(async (signal) => {
        const supplier = await loadSupplier();
        if (!supplier) throw new Error("The web service doesn't know the supplier");
        return userRegister({ ...form, supplier: supplier.userename, supplier_id: supplier.id }, signal);
      });
      if (!answer) return;
      $message.success(t('login_tips2'));
      Object.assign(form, emptyRegistration());
      onRegistered();
    });
  function leave() {
    cancel();
    Object.assign(form, { password: '', repassword: '' });
  }
  return { form, rules, isBusy, submit, leave };
}

function usePasswordReset() {
  const sending = useServiceWork();
  const { isBusy, start, cancel } = useServiceWork();
  const form = reactive({ email: '', code: '' });
  const rules = { email: emailRules, code: [filled('login_tips9')] };

  /** Seconds until another code can be sent for. */
  const countdown = ref(0);
  const { pause, resume } = useIntervalFn(
    () => {
      countdown.value -= 1;
      if (countdown.value <= 0) pause();
    },
    1000,
    { immediate: false },
  );

  async function sendCode() {
    if (countdown.value > 0) return;
    if (!isEmail(form.email)) {
      $message.error(t(form.email ? 'login_tips4' : 'login_tips3'));
      return;
    }
    await sending.start(async (ask) => {
      if (!(await ask((signal) => sendEmailCode({ email: form.email }, signal)))) return;
      $message.success(t('macro_success'));
      countdown.value = RESEND_SECONDS;
      resume();
    });
  }

  const submit = () =>
    start(async (ask) => {
      if (await ask((signal) => retrievePassword({ ...form }, signal)))
        $message.success(t('forget-reset-success'));
    });
  function leave() {
    sending.cancel();
    cancel();
  }
  return { form, rules, isBusy, isSending: sending.isBusy, countdown, sendCode, submit, leave };
}

/** The forms through which a user signs in, registers and asks for a new password. */
export function useLogin(onSignedIn: () => void) {
  const activeTab = ref<LoginTab>('login');
  const signIn = useSignIn(onSignedIn);
  const registration = useRegistration(() => (activeTab.value = 'login'));
  const passwordReset = usePasswordReset();
  /** What is on its way when the dialog closes changes nothing any more, and no typed password stays. */
  const leave = () => [signIn, registration, passwordReset].forEach((form) => form.leave());
  return { activeTab, signIn, registration, passwordReset, leave };
}
