import { tryOnScopeDispose, useEventListener } from '@vueuse/core';
import { ref, watch, type Ref } from 'vue';
import { build } from '@/config/build';
import { t } from '@/i18n';
import {
  getWechatLoginResult,
  getWechatQrParams,
  type QrParameters,
  type SignedInUser,
} from '@/services/api/account';
import { holdSession } from '@/store/session';
import { waitMs } from '@/utils/timing';
import { askService } from './askService';
import { keepSignIn } from './keepSignIn';
import { loadSupplier } from './supplier';

/** How long a code is good for. */
const CODE_LIFE = 300_000;
const POLL_PAUSE = 500;
const POLLS = 5;

/** The service may send the address as it stands in a query. */
const plainAddress = (address: string) =>
  new URL(address.includes('%') ? decodeURIComponent(address) : address);

/** Pages that the frame may show; the page's own policy (vite.config.ts) names the same. */
const mayShow = (address: URL) =>
  [build.qrLoginUrl, build.apiUrl, build.qrReturnUrl].some(
    (url) => url !== '' && new URL(url, location.href).origin === address.origin,
  );

/** The page that shows the code, told what the service answered. */
function codeAddress({ uuid: _uuid, redirect_uri, ...parameters }: QrParameters): string {
  const address = new URL(build.qrLoginUrl, location.href);
  const wayBack = plainAddress(redirect_uri);
  if (!mayShow(wayBack)) throw new Error(`VITE_QR_RETURN_URL doesn't name ${wayBack.origin}`);
  for (const [name, value] of Object.entries(parameters)) address.searchParams.set(name, String(value));
  address.searchParams.set('redirect_uri', wayBack.href);
  address.searchParams.set('self_redirect', 'true');
  return address.href;
}

/** Signing in by scanning a code, for as long as `isShown`. The page with the code stands in a frame of its own. */
export function useQrLogin(isShown: Ref<boolean>, onSignedIn: () => void) {
  const isAvailable = build.qrLoginUrl !== '';
  const frameUrl = ref('');
  /** Another number means that the code on the screen is another one, or gone. */
  let run = 0;
  let uuid = '';
  let origin = '';
  let expiry: ReturnType<typeof setTimeout> | undefined;

  function stop() {
    run += 1;
    clearTimeout(expiry);
    uuid = origin = frameUrl.value = '';
  }

  async function start() {
    stop();
    const current = run;
    const answer = await askService(async () => {
      const supplier = await loadSupplier().catch((error: unknown) => {
        console.error("The supplier isn't known; the code is asked for without it", error);
        return undefined;
      });
      if (current !== run) return { code: 1, msg: '', data: undefined };
      return getWechatQrParams(supplier?.id);
    }, 'login_tips10');
    if (current !== run || !answer) return;
    if (!answer.data) {
      $message.error(answer.msg || t('login_tips10'));
      return;
    }
    try {
      frameUrl.value = codeAddress(answer.data);
      ({ uuid } = answer.data);
      ({ origin } = plainAddress(answer.data.redirect_uri));
    } catch (error) {
      console.error("The answer doesn't lead to a code", error);
      $message.error(t('login_tips10'));
      return;
    }
    expiry = setTimeout(() => void start(), CODE_LIFE);
  }

  async function take(user: SignedInUser) {
    stop();
    if (await keepSignIn(user)) onSignedIn();
  }

  /** The service may know of the confirmation a moment later than this page. */
  async function poll() {
    const current = run;
    const isSameSession = holdSession();
    for (let attempt = 1; attempt <= POLLS; attempt++) {
      const answer = await getWechatLoginResult(uuid).catch((error: unknown) => {
        console.warn("The result of the scan can't be had", error);
        return undefined;
      });
      if (current !== run || !isSameSession()) return;
      if (answer?.data?.info) return void (await take(answer.data.info));
      if (attempt < POLLS) await waitMs(POLL_PAUSE);
      if (current !== run) return;
    }
    $message.error(t('login_tips10'));
  }

  useEventListener(window, 'message', (event: MessageEvent<{ uuid?: unknown } | null>) => {
    if (origin && event.origin === origin && event.data?.uuid === uuid) void poll();
  });
  watch(isShown, (isNow) => (isNow && isAvailable ? void start() : stop()), { immediate: true });
  tryOnScopeDispose(stop);

  return { isAvailable, frameUrl };
}
