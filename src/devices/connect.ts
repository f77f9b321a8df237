import { toRaw } from 'vue';
import { servedModels } from '@/config/suppliers';
import { t } from '@/i18n';
import { hasUnsavedWork } from '@/shell/unsavedWork';
import { changesWritten } from '@/store/changeQueue';
import {
  currentDevice,
  currentDeviceId,
  devices,
  type DeviceEntry,
  type DeviceIdentity,
} from '@/store/deviceTable';
import { createQueue } from '@/utils/queue';
import { waitMs } from '@/utils/timing';
import {
  configOf,
  createDeviceEntry,
  identifyDevice,
  isAcceptedInterface,
  isSilentReceiver,
  mustBeAsked,
  plainIdentity,
  type Identified,
} from './identify';
import { followCurrentDevice, leaveCurrentDevice } from './listeners';
import { isSameModel } from './twins';
import {
  hasSilentReceiver,
  historyConnect,
  isLoading,
  isOtaUpgrading,
  rememberConnectedDevice,
} from './state';

const REOPEN_PAUSE = 50;

/** Listing, choosing, opening and closing never overlap. */
const inTurn = createQueue();

async function close(deviceId: string) {
  const device = devices.get(deviceId)?.device;
  if (device?.opened) {
    // What the user changed last may still wait for its write.
    await changesWritten();
    await device.close();
  }
  if (currentDeviceId.value === deviceId) leaveCurrentDevice();
}

async function closeAll() {
  for (const deviceId of devices.keys()) await close(deviceId);
  currentDeviceId.value = '';
}

export const closeDevice = (deviceId: string) => inTurn(() => close(deviceId));
export const closeAllDevice = () => inTurn(closeAll);

/** Leaves for the page `hub/` beside this one, which serves the models that this one doesn't. */
function jumpToOldDriver({ productId, vendorId, productName }: HIDDevice) {
  const query = new URLSearchParams({
    productId: String(productId),
    vendorId: String(vendorId),
    productName,
  });
  location.href = new URL(`hub/#/?${query}`, location.href).href;
}

/** Opens an interface and enters it in the table. Null for a model without a record. */
async function admit(device: HIDDevice, identity: DeviceIdentity) {
  const known = devices.get(identity.deviceId);
  // An object that is granted no more belongs to an earlier plug of the device and can't be opened again.
  if (known && (await navigator.hid.getDevices()).includes(toRaw(known.device))) return open(known);
  if (!configOf(identity)) return null;
  if (device.opened) {
    await device.close();
    await waitMs(REOPEN_PAUSE);
  }
  await device.open();
  const entry = createDeviceEntry(device, identity);
  if (entry) devices.set(identity.deviceId, entry);
  return entry;
}

async function open(entry: DeviceEntry) {
  if (!entry.device.opened) await entry.device.open();
  entry.isConnected = true;
  return entry;
}

/** Makes an open device the one that every view works on. */
async function makeCurrent(deviceId: string) {
  currentDeviceId.value = deviceId;
  const entry = currentDevice.value;
  if (entry?.keyboardConfig?.otherConfig?.isJumpOldDrive) {
    jumpToOldDriver(entry.device);
    return false;
  }
  await followCurrentDevice();
  return true;
}

/** Opens a device of the table and makes it current. */
export const openDevice = (deviceId: string) =>
  inTurn(async () => {
    await closeAll();
    const entry = devices.get(deviceId);
    if (!entry) return;
    await open(entry);
    rememberConnectedDevice(entry.device, deviceId);
    await makeCurrent(deviceId);
  });

/** Runs a step that lists or opens devices; what goes wrong in it is logged and gives false. */
async function whileLoading(step: () => Promise<boolean>, isShown = true) {
  isLoading.value = isShown;
  try {
    return await step();
  } catch (error) {
    console.error("The devices can't be opened", error);
    return false;
  } finally {
    isLoading.value = false;
  }
}

async function identifyAll(interfaces: HIDDevice[]) {
  const known: Identified = [];
  const all: Identified = [];
  for (const device of interfaces) all.push({ device, identity: await identifyDevice(device, known) });
  return all;
}

async function askAll(interfaces: HIDDevice[]) {
  // Its keyboard may wake while it is still being asked.
  hasSilentReceiver.value = interfaces.some((device) => isSilentReceiver(plainIdentity(device)));
  const all = await identifyAll(interfaces);
  hasSilentReceiver.value = all.some(({ identity }) => isSilentReceiver(identity));
  return all;
}

/** Opens what has a record, and gives the ids of what could be opened. */
async function admitAll(found: Identified) {
  const opened = new Set<string>();
  for (const { device, identity } of found) {
    try {
      if (await admit(device, identity)) opened.add(identity.deviceId);
    } catch (error) {
      console.error(`"${device.productName}" can't be opened`, error);
    }
  }
  return opened;
}

/** How long the others wait for the device that was used last, when it has to be asked what it is. */
const LAST_USED_PATIENCE = 1000;

/**
 * While the user waits, whoever tells at once what it is isn't held up by a keyboard that sleeps behind its receiver:
 * that one follows.
 */
async function findServedDevices(isWaitedFor: boolean): Promise<Identified> {
  const served = (await navigator.hid.getDevices())
    .filter(isAcceptedInterface)
    .filter((device) => servedModels.some((model) => isSameModel(model, device)));
  const unclear = served.filter(mustBeAsked);
  const asking = askAll(unclear);
  const named = await identifyAll(served.filter((device) => !unclear.includes(device)));
  if (!named.length || !isWaitedFor) return [...named, ...(await asking)];

  const isUsedLast = unclear.some((device) => isSameModel(historyConnect().value, device));
  const patience = waitMs(isUsedLast ? LAST_USED_PATIENCE : 0).then(() => undefined);
  const answered = await Promise.race([asking, patience]);
  if (!answered) {
    asking
      .then((late) => inTurn(() => admitAll(late)))
      .catch((error: unknown) => console.error("A device can't tell what it is", error));
  }
  return [...named, ...(answered ?? [])];
}

function rank({ device, identity }: Identified[number]) {
  if (identity.deviceId === currentDeviceId.value) return 0;
  const last = historyConnect().value;
  if (identity.deviceId === last.deviceId) return 1;
  return isSameModel(last, device) ? 2 : 3;
}

async function connectGranted(isClosingFirst: boolean, isShown = true) {
  if (isOtaUpgrading.value) {
    console.info('An update is running: devices are left alone');
    return false;
  }
  return whileLoading(async () => {
    if (isClosingFirst) await closeAll();
    const found = (await findServedDevices(isShown))
      .filter(({ identity }) => configOf(identity))
      .toSorted((a, b) => rank(a) - rank(b));
    const opened = await admitAll(found);
    const first = found[0];
    if (!first || !opened.has(first.identity.deviceId)) return false;
    // The page of a lost device still holds something to save, to that one.
    if (!currentDeviceId.value && hasUnsavedWork.value) return true;
    if (historyConnect().value.vendorId === undefined) {
      rememberConnectedDevice(first.device, first.identity.deviceId);
    }
    currentDeviceId.value = first.identity.deviceId;
    await followCurrentDevice();
    return true;
  }, isShown);
}

/** Opens every served device that the page may use; the one used last becomes current. */
export async function reconnectDevices(isClosingFirst = true) {
  return Boolean(navigator.hid) && inTurn(() => connectGranted(isClosingFirst));
}

let isPassWaiting = false;

/** Takes in a device that was just plugged in or woke up, without touching the current one or the user's work. */
export async function connectPluggedDevice() {
  if (isPassWaiting) return;
  isPassWaiting = true;
  await inTurn(async () => {
    isPassWaiting = false;
    await connectGranted(!currentDevice.value?.device.opened, false);
  });
}

async function openChosen(chosen: HIDDevice[]) {
  const device = chosen.length > 1 ? chosen.find(isAcceptedInterface) : chosen[0];
  if (!device) return false;
  const identity = await identifyDevice(device);
  if (isSilentReceiver(identity)) {
    // It keeps its grant, to be taken in when its keyboard wakes.
    hasSilentReceiver.value = true;
    $message.error(t('message_tarvolux_error2'));
    return false;
  }
  if (!(await admit(device, identity))) {
    $message.error(t('message_tarvolux_error'));
    await device.forget();
    return false;
  }
  rememberConnectedDevice(device, identity.deviceId);
  return makeCurrent(identity.deviceId);
}

/** Lets the user choose a device; true when it was opened and is current. */
export async function requestDevices(filters: HIDDeviceFilter[] = []) {
  if (!navigator.hid) return false;
  return inTurn(async () => {
    await closeAll();
    const chosen = await navigator.hid.requestDevice({ filters }).catch((error: unknown) => {
      console.error("The device chooser can't be opened", error);
      return [];
    });
    return whileLoading(() => openChosen(chosen));
  });
}
