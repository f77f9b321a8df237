import type { MouseButton } from '@/config/deviceConfig';
import type { UserKey } from '@/config/protocols/records';
import { sendReport } from '@/config/protocols/sendReport';
import { devices } from '@/store/deviceTable';
import { useProtocolStore } from '@/store/protocolStore';
import { plainCopy } from '@/utils/plainCopy';

/** A mouse's buttons as the model has them, with what each does now. */
export function mouseButtonsOf(deviceId: string): MouseButton[] {
  const stored = useProtocolStore().recordOf(deviceId).value.buttonList;
  const buttons = devices.get(deviceId)?.mouseConfig?.buttonList ?? [];
  if (!stored?.length) return buttons;
  return buttons.map((button) => ({
    ...button,
    userKey: stored.find(({ value }) => value === button.value)?.userKey,
  }));
}

/** Gives a button an action; the record follows when the mouse has taken it. */
export function setMouseButton(deviceId: string, value: number, action: UserKey) {
  const buttons = plainCopy(mouseButtonsOf(deviceId));
  const button = buttons.find((each) => each.value === value);
  if (!button) return Promise.resolve(false);
  button.userKey = plainCopy(action);
  return sendReport('setKeyData', deviceId, buttons);
}
