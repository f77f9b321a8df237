/*
 * Turns the result of a version check into an offer and, once that is accepted, into one of two
 * runs: programming the chip, or saving the file for the user. Both go through runUpdate, which
 * lets one update run at a time and reports errors. Programming alone goes on to updateDevice,
 * which reserves the device and covers the page.
 */
import type { FirmwareUpdateEntry } from '@/services/api/firmware';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { getFileNameFromUrl, saveBlobAsFile } from '@/shell/files';
import { offerUpdate } from './dialogs';
import { fetchFirmwareImage } from './image';
import { hasIspLibrary, initIspLibrary, programChip } from './programmer';
import { checkDeviceUpdate, useUpdateState, type UpdateCheck } from './updateCheck';
import { runUpdate, updateDevice } from './updateRun';

/** Fetches a firmware file that the user installs without this program. */
export const saveFirmware = ({ file_name, sha256 }: FirmwareUpdateEntry, saveAs: string) =>
  runUpdate(
    () => fetchFirmwareImage(file_name, sha256),
    async (image) => saveBlobAsFile(new Blob([image]), saveAs),
  );

function fileNameOf({ productId, productName, v, file_name }: FirmwareUpdateEntry, vendorId?: number) {
  // Takes the last dot and what follows: "a.b.bin" gives ".bin", and a name without a dot gives no
  // extension.
  const extension = /\.[^.]*$/.exec(getFileNameFromUrl(file_name))?.[0] ?? '';
  return `${vendorId ?? ''}_${productId}_${productName}_V${v}${extension}`;
}

/**
 * Library and image are both fetched as preparation, so a failure there ends the run before the
 * device is touched.
 */
const program = (entry: FirmwareUpdateEntry, deviceId: string) =>
  runUpdate(
    async () => ({
      isp: await initIspLibrary(),
      image: await fetchFirmwareImage(entry.file_name, entry.sha256),
    }),
    ({ isp, image }) =>
      updateDevice(deviceId, 'Success!!!', async ({ device, setPercent, waitForReturn }) => {
        await programChip(isp, device, image, entry, setPercent);
        // A device that is still connected needs no wait. One that doesn't come back gives null,
        // which isn't treated as a failure here.
        if (!devices.get(deviceId)?.isConnected) await waitForReturn();
      }),
    deviceId,
  );

/** Offers an update that is programmed into the chip, or downloaded where the program can't do that. */
export function showUpdateDialog(result: UpdateCheck) {
  const entry = result.latestVersion;
  if (!result.hasUpdate || !entry) return;
  // Fixed when the offer is made, so that accepting it can't reach a device chosen later.
  const deviceId = currentDeviceId.value;
  const install = () => {
    const vendorId = devices.get(deviceId)?.device.vendorId;
    // The promise can be dropped, because runUpdate catches the errors of both ways and tells the
    // user.
    void (entry.isHex && hasIspLibrary()
      ? program(entry, deviceId)
      : saveFirmware(entry, fileNameOf(entry, vendorId)));
  };
  offerUpdate(result, install, entry.updateLog);
}

export function useFirmwareUpdate() {
  const { hasNewVersion, isLatestVersion, deviceUpdateMap } = useUpdateState();
  return { hasUpdate: hasNewVersion, isLatestVersion, deviceUpdateMap, checkDeviceUpdate, showUpdateDialog };
}
