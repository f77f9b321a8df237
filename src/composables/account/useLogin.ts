import { useIntervalFn } from '@vueuse/core';
import { reactive, ref } from 'vue';
import { t } from '@/i18n';
import { retrievePassword, sendEmailCode, userLogin, userRegister } from '@/services/api/account';
import { holdSession } from '@/store/session';
import { askService } from './askService';
import { keepSignIn } from './keepSignIn';
import { filled, isEmail, isPasswordLength, rule } from './rules';
import { loadSupplier } from './supplier';

type LoginTab = 'login' | 'wechatLogin' | 'register' | 'forgetPassword';

const RESEND_SECONDS = 60;
const emailRules = [filled('login_tips3'), rule(isEmail, 'login_tips4')];
const passwordRules = [filled('login_tips8'), rule(isPasswordLength, 'login_tips6')];

/** Runs a request of a form; a second press meanwhile does nothing. */
function useRequest() {
  const isBusy = ref(false);
  async function run(work: () => Promise<void>) {
    if (isBusy.value) return;
    isBusy.value = true;
    try {
      await work();
    } finally {
      isBusy.value = false;
    }
  }
  return { isBusy, run };
}

function useSignIn(onSignedIn: () => void) {
  const { isBusy, run } = useRequest();
  const form = reactive({ account: '', password: '' });
  const rules = { account: emailRules, password: passwordRules };

  const submit = () =>
    run(async () => {
      const isCurrent = holdSession();
      const answer = await askService(() => userLogin({ ...form }));
      if (!answer?.data || !isCurrent()) return;
      if (!(await keepSignIn(answer.data.userinfo))) return;
      Object.assign(form, { account: '', password: '' });
      onSignedIn();
    });
  return { form, rules, isBusy, submit };
}

const emptyRegistration = () => ({ username: '', email: '', password: '', repassword: '' });

function useRegistration(onRegistered: () => void) {
  const { isBusy, run } = useRequest();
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
    run(async () => {
      const answer = await askService(async () => {
        const supplier = await loadSupplier();
        if (!supplier) throw new Error("The web service doesn't know the supplier");
        return userRegister({ ...form, supplier: supplier.userename, supplier_id: supplier.id });
      });
      if (!answer) return;
      $message.success(t('login_tips2'));
      Object.assign(form, emptyRegistration());
      onRegistered();
    });
  return { form, rules, isBusy, submit };
}

function usePasswordReset() {
  const { isBusy, run } = useRequest();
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
    await run(async () => {
      if (!(await askService(() => sendEmailCode({ email: form.email })))) return;
      $message.success(t('macro_success'));
      countdown.value = RESEND_SECONDS;
      resume();
    });
  }

  const submit = () =>
    run(async () => {
      if (await askService(() => retrievePassword({ ...form }))) $message.success(t('forget-reset-success'));
    });
  return { form, rules, isBusy, countdown, sendCode, submit };
}

/** The forms through which a user signs in, registers and asks for a new password. */
export function useLogin(onSignedIn: () => void) {
  const activeTab = ref<LoginTab>('login');
  return {
    activeTab,
    signIn: useSignIn(onSignedIn),
    registration: useRegistration(() => (activeTab.value = 'login')),
    passwordReset: usePasswordReset(),
  };
}
