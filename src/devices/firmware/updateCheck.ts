import { computed, ref } from 'vue';
import { build } from '@/config/build';
import type { ConnectType } from '@/config/deviceConfig';
import type { DeviceInfo } from '@/records/deviceRecord';
import type { FirmwareUpdateEntry } from '@/services/api/firmware';
import { currentDeviceId, devices } from '@/store/deviceTable';

export interface UpdateCheck {
  hasUpdate: boolean;
  currentVersion: string;
  /** Present only when it is newer than the device's. */
  latestVersion?: FirmwareUpdateEntry;
}

/** By device id: whether an update is to be announced. */
const deviceUpdateMap = ref<Record<string, boolean>>({});
const hasNewVersion = computed(() => deviceUpdateMap.value[currentDeviceId.value] ?? false);

/** By device id: whether the last check found that there is nothing newer; unknown after a failed one. */
const latestMap = ref<Record<string, boolean>>({});
const isLatestVersion = computed(() => latestMap.value[currentDeviceId.value] ?? false);

export const useUpdateState = () => ({ hasNewVersion, isLatestVersion, deviceUpdateMap });

export function forgetUpdateCheck(deviceId: string) {
  delete deviceUpdateMap.value[deviceId];
  delete latestMap.value[deviceId];
}

export function matchUpdateEntry(
  entry: FirmwareUpdateEntry,
  info: Partial<DeviceInfo>,
  productName: string,
  connectType: ConnectType,
) {
  if (entry.productId !== info.pid || entry.productName !== productName) return false;
  // Every keyboard behind a receiver reports the receiver's ids; its own codes tell them apart.
  return (
    connectType !== '2.4G' ||
    (Number(entry.manufacturer) === info.manufacturer && Number(entry.product) === info.product)
  );
}

/** Compares versions as decimal numbers: 1.10 is older than 1.9. */
export function findDeviceUpdate(
  entries: FirmwareUpdateEntry[],
  info: Partial<DeviceInfo>,
  productName: string,
  connectType: ConnectType,
): UpdateCheck {
  const entry = entries.find((entry) => matchUpdateEntry(entry, info, productName, connectType));
  if (!entry) return { hasUpdate: false, currentVersion: info.version ?? '' };
  const current = Number.parseFloat(info.version ?? '');
  const hasUpdate = Number.parseFloat(String(entry.v)) > current;
  return { hasUpdate, currentVersion: String(current), ...(hasUpdate && { latestVersion: entry }) };
}

/**
 * Asks the maker whether a newer firmware exists for a device; without an id, for the current one.
 * Nothing when that can't be told: the query failed, which is not the same as "no update".
 */
export async function checkDeviceUpdate(
  info: Partial<DeviceInfo>,
  options: { deviceId?: string; productName?: string } = {},
): Promise<UpdateCheck | undefined> {
  const deviceId = options.deviceId ?? currentDeviceId.value;
  const entry = devices.get(deviceId);
  const productName = options.productName ?? entry?.device.productName ?? '';
  const connectType = (entry?.keyboardConfig ?? entry?.mouseConfig)?.connectType;
  let result: UpdateCheck | undefined;
  try {
    if (!build.apiUrl) throw new Error('No firmware service is configured');
    if (!connectType) throw new Error("The device's connection type is not known");
    const { vid = 0, pid = 0, manufacturer, product } = info;
    const { queryFirmwareUpdate } = await import('@/services/api/firmware');
    const found = await queryFirmwareUpdate({
      supplier_name: build.supplier,
      connect_type: connectType,
      vid,
      pid,
      product_name: productName,
      ...(connectType === '2.4G' && { manufacturer, product }),
    });
    result = findDeviceUpdate(found, info, productName, connectType);
  } catch (error) {
    if (build.apiUrl) console.error(`Whether "${productName}" has a newer firmware is not known`, error);
  }
  const isAnnounced = Boolean(result?.hasUpdate && !result.latestVersion?.isHideHome);
  deviceUpdateMap.value = { ...deviceUpdateMap.value, [deviceId]: isAnnounced };
  latestMap.value = { ...latestMap.value, [deviceId]: result?.hasUpdate === false };
  return result;
}
