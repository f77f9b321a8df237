import { useEventListener } from '@vueuse/core';
import { computed, onMounted, ref, watch } from 'vue';
import { useRoute, useRouter } from 'vue-router';
import type { DeviceInfo } from '@/records/deviceRecord';
import { servedModels } from '@/config/suppliers';
import { syncDeviceClock } from '@/devices/clock';
import { hasCorruptedFirmware } from '@/devices/completeRead';
import { openDemoDevice } from '@/devices/demoDevice';
import { useFirmwareUpdate } from '@/devices/firmware/useFirmwareUpdate';
import { useOtaUpdate } from '@/devices/firmware/useOtaUpdate';
import { openForViews } from '@/devices/openForViews';
import { finishLibraryWork } from '@/devices/profiles';
import { openingId } from '@/devices/state';
import { useHidDevicesStore } from '@/devices/store';
import { t } from '@/i18n';
import type { DeviceEntry } from '@/store/deviceTable';
import { recordOf } from '@/store/protocolStore';
import { summaryOf } from './deviceSummary';
import { useCorruptedDevices } from './useCorruptedDevices';

/** The start view: the devices at hand, and the way from one of them to its first view. */
export function useDeviceHome() {
  const store = useHidDevicesStore();
  const router = useRouter();
  const route = useRoute();
  const { checkDeviceUpdate, deviceUpdateMap } = useFirmwareUpdate();
  const { showOtaUpdateDialog, showFittingUpdateDialog } = useOtaUpdate();

  const isLoading = computed(() => store.isLoading || openingId.value !== '');
  let cancellations = 0;
  const loadingText = computed(() => {
    const name = store.devices.get(openingId.value)?.device.productName;
    return name ? t('home_reading', { name }) : t('home_searching');
  });

  /** The first view that the model offers and this edition of the program has. */
  const firstViewOf = ({ keyboardConfig, mouseConfig }: DeviceEntry) =>
    (keyboardConfig ?? mouseConfig)?.routesName.find((name) => router.hasRoute(name));

  /** Offers to install firmware anew on a device that can't work without it. */
  async function offerRepair(deviceId: string, info: Partial<DeviceInfo>) {
    const update = await checkDeviceUpdate(info, { deviceId });
    if (update?.latestVersion) showOtaUpdateDialog(update, info);
    else $message.error(t('firmware_corrupted'));
  }

  async function offerUpdate(deviceId: string, info: Partial<DeviceInfo>) {
    const update = await checkDeviceUpdate(info, { deviceId });
    if (!update?.hasUpdate || update.latestVersion?.isHideHome || store.currentDeviceId !== deviceId) return;
    showFittingUpdateDialog(update, info);
  }

  /** Reads an open device completely and leads to its first view. */
  async function connect(deviceId: string, isFromChooser = false) {
    const entry = store.devices.get(deviceId);
    const config = entry?.keyboardConfig ?? entry?.mouseConfig;
    if (!entry || !config) return;
    const firstView = firstViewOf(entry);
    if (!firstView) return void $message.error(t('message_tarvolux_error'));

    const before = cancellations;
    const data = await openForViews(deviceId);
    // Cancelled or unplugged meanwhile; one that was starting anew may be back all the same.
    if (store.currentDeviceId !== deviceId || cancellations > before) return;
    if (!data) {
      const mayBeAsleep = config.connectType === '2.4G';
      $message.error(t(mayBeAsleep ? 'message_tarvolux_error2' : 'message_tarvolux_error'));
      return;
    }
    if (hasCorruptedFirmware(data)) return offerRepair(deviceId, data.deviceInfo);

    if (entry.keyboardConfig) {
      // Neither keeps the user from the first view.
      void syncDeviceClock(deviceId, entry.keyboardConfig, data.deviceInfo);
      void offerUpdate(deviceId, data.deviceInfo);
      const hasColors = Boolean(entry.keyboardConfig.otherConfig?.keyboardColorList?.length);
      if (isFromChooser && config.connectType === 'USB' && hasColors) return;
    }
    await router.push({ name: firstView });
  }

  async function handleClickDevice(deviceId: string) {
    openingId.value = deviceId;
    try {
      await finishLibraryWork(deviceId);
      // Unless it was cancelled meanwhile.
      if (openingId.value === deviceId) await store.openDevice(deviceId);
      if (openingId.value === deviceId) await connect(deviceId);
    } catch (error) {
      console.error("The device can't be opened", error);
    } finally {
      if (openingId.value === deviceId) openingId.value = '';
    }
  }

  async function handleAddDevice() {
    if (!store.isSupported) {
      $message.error(t('browser_not_support_webhid'));
      return;
    }
    if (await store.requestDevices(servedModels)) await connect(store.currentDeviceId, true);
  }

  async function handleCancel() {
    cancellations++;
    openingId.value = '';
    await store.closeAllDevice();
    store.historyConnect = {};
    $message.warning(t('link_state'));
  }

  async function handleDemoMode() {
    const { routesName } = await openDemoDevice();
    await router.push({ name: routesName[0] ?? 'customKeys' });
  }

  /** A link may name the model to open. */
  async function openLinkedModel() {
    const { vendorId, productId, productName } = route.query;
    if (!vendorId || !productId || !productName) return;
    store.historyConnect = {
      productName: String(productName),
      productId: Number(productId),
      vendorId: Number(vendorId),
    };
    await store.reconnectDevices();
    await connect(store.currentDeviceId);
  }
  watch(() => route.query, openLinkedModel, { immediate: true });

  onMounted(async () => {
    const deviceId = store.firmwareCorruptedDeviceId;
    if (!deviceId) return;
    store.firmwareCorruptedDeviceId = '';
    await connect(deviceId);
  });

  // A keyboard that slept behind its receiver wakes at its first key, and can be found from then on.
  useEventListener(window, 'keydown', ({ key }) => {
    // Keys that work the page come from a keyboard that is awake, and the search would hold up what they ask for.
    const isForPage = ['Tab', 'Enter', ' ', 'Escape'].includes(key);
    if (store.hasSilentReceiver && !isForPage && !isLoading.value) void store.connectPluggedDevice();
  });

  const currentNav = ref(0);
  const corrupted = useCorruptedDevices();
  const cards = computed(() =>
    [...store.devices].map(([deviceId, entry]) => ({
      deviceId,
      entry,
      summary: summaryOf(entry, recordOf(deviceId).value.deviceInfo),
      hasViews: firstViewOf(entry) !== undefined,
      isCorrupted: corrupted.has(deviceId),
    })),
  );

  return {
    isLoading,
    loadingText,
    /** A plain browser grants a device only through its chooser, so there the view offers to add one. */
    isDesktopApp: Boolean(globalThis.hostBridge),
    cards,
    navList: [{ name: t('intro_text2') }],
    currentNav,
    deviceHasUpdate: (deviceId: string) => deviceUpdateMap.value[deviceId] ?? false,
    handleClickDevice,
    handleAddDevice,
    handleCancel,
    handleNavClick: (index: number) => void (currentNav.value = index),
    handleOpenKeyTest: () => router.push({ name: 'keyTest' }),
    handleDemoMode,
  };
}
