/*
 * Starts the program: it sets up the store, the texts, the reporting services and the handlers
 * through which devices and storage report trouble, then mounts the view tree. The order matters,
 * since the handlers speak through the globals that createServices sets, and in the language that
 * installI18n has loaded.
 */
import 'virtual:uno.css';
import './styles/base.css';
import './styles/keycap.css';
import { createDiscreteApi } from 'naive-ui';
import { createPinia } from 'pinia';
import { computed, createApp } from 'vue';
import App from './App.vue';
import { useAppStore } from './composables/settings/appStore';
import { build } from './config/build';
import { setRefusalHandler } from './protocol/sendReport';
import { setLinkLossHandler } from './protocol/transport';
import { updateDialogs } from './components/firmware/updateDialogs';
import { isInUse, isWithoutDevice } from './devices/inUse';
import { setUpdateDialogs } from './devices/firmware/dialogs';
import { handleSilence } from './devices/listeners';
import { setDeviceLostHandler } from './devices/shell';
import { installI18n, t } from './i18n';
import { toastPlace } from './layout/layouts';
import { installRouter, router } from './router';
import { watchPageHiding } from './store/changeQueue';
import { setUnkeptHandler } from './store/persisted';
import { keepFocus } from './shell/keepFocus';
import { createToastPlace, tellLastWords, watchToasts } from './shell/toasts';
import { watchPageLeaving } from './shell/unsavedWork';

/** The services through which every view reports; they stand outside the view tree. */
function createServices() {
  const app = useAppStore();
  const toasts = createToastPlace();
  // The computed props keep these services in step with theme, language and route, although they
  // are created only once.
  const services = createDiscreteApi(['message', 'dialog', 'notification', 'loadingBar'], {
    configProviderProps: computed(() => ({
      theme: app.toolkitTheme,
      themeOverrides: app.themeOverrides,
      locale: app.toolkitLocale,
      dateLocale: app.toolkitDateLocale,
    })),
    messageProviderProps: computed(() => ({
      duration: 3000,
      max: 1,
      placement: toastPlace(build.layout, router.currentRoute.value.name),
      to: toasts,
    })),
    notificationProviderProps: { placement: 'bottom' },
  });
  // Globals let code outside any component report, such as the handlers below.
  globalThis.$message = watchToasts(services.message);
  globalThis.$dialog = services.dialog;
  globalThis.$notification = services.notification;
  globalThis.$loadingBar = services.loadingBar;
}

/** Whose device is lost on the way, or isn't let in yet, hears that instead. */
function watchRefusal(device?: HIDDevice) {
  // Taken now, because the device may be dropped before the returned function runs. One that was
  // in use and no longer is gets no message here.
  const wasInUse = isInUse(device);
  return () => {
    if (isInUse(device)) $message.error(t('screen_text14'));
    else if (!wasInUse && isWithoutDevice()) $message.error(t('link_state'));
  };
}

/**
 * `isTold` holds back only the message; the way home is taken regardless. Replacing the route
 * keeps the abandoned view out of the history.
 */
function goHomeDisconnected(isTold: boolean) {
  if (!isTold) $message.error(t('link_state'));
  void router.replace('/');
}

/**
 * The texts are awaited before anything is mounted, so the first view is drawn after that load has
 * ended.
 */
async function bootstrap() {
  const app = createApp(App);
  app.use(createPinia());
  await installI18n(app);
  createServices();
  setLinkLossHandler(handleSilence);
  setRefusalHandler(watchRefusal);
  setDeviceLostHandler(goHomeDisconnected);
  // In a place of its own: the toast of the change that was not stored follows at once.
  setUnkeptHandler(() => $notification.warning({ content: t('changes_not_kept'), duration: 10_000 }));
  setUpdateDialogs(updateDialogs);
  watchPageHiding();
  watchPageLeaving();
  keepFocus();
  installRouter(app);
  // By now the services, handlers and router that views may call on are in place.
  app.mount('#app');
  tellLastWords();
}

void bootstrap();
