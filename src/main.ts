import 'virtual:uno.css';
import './styles/base.css';
import './styles/keycap.css';
import { createDiscreteApi } from 'naive-ui';
import { createPinia } from 'pinia';
import { computed, createApp } from 'vue';
import App from './App.vue';
import { setRefusalHandler } from './config/protocols/sendReport';
import { setLinkLossHandler } from './config/protocols/transport';
import { setDeviceLostHandler } from './devices/shell';
import { installI18n, t } from './i18n';
import { installRouter, router } from './router';
import { useAppStore } from './store/app';
import { currentDevice } from './store/deviceTable';

/** The services through which every view reports; they stand outside the view tree. */
function createServices() {
  const app = useAppStore();
  const services = createDiscreteApi(['message', 'dialog', 'notification', 'loadingBar'], {
    configProviderProps: computed(() => ({
      theme: app.toolkitTheme,
      themeOverrides: app.themeOverrides,
      locale: app.toolkitLocale,
      dateLocale: app.toolkitDateLocale,
    })),
    messageProviderProps: { duration: 3000, max: 1 },
  });
  globalThis.$message = services.message;
  globalThis.$dialog = services.dialog;
  globalThis.$notification = services.notification;
  globalThis.$loadingBar = services.loadingBar;
}

function goHomeDisconnected() {
  $message.error(t('link_state'));
  void router.replace('/');
}

async function bootstrap() {
  const app = createApp(App);
  app.use(createPinia());
  await installI18n(app);
  createServices();
  // A receiver that is only asked what it is may stay silent: its keyboard sleeps, and nobody was using it.
  setLinkLossHandler(({ vendorId, productId }) => {
    const used = currentDevice.value?.device;
    const isUsed = used?.vendorId === vendorId && used.productId === productId;
    if (isUsed) goHomeDisconnected();
    return isUsed;
  });
  setRefusalHandler(() => $message.error(t('error')));
  setDeviceLostHandler(goHomeDisconnected);
  installRouter(app);
  await router.isReady();
  app.mount('#app');
}

void bootstrap();
