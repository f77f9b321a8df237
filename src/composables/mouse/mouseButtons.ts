import type { MouseButton, UserKey } from '@/records/deviceRecord';
import { sendStep } from '@/protocol/sendReport';
import type { HeldDevice } from '@/store/heldDevice';
import { plainCopy } from '@/utils/plainCopy';

/** A mouse's buttons as the model has them, with what each does now. */
export function mouseButtonsOf({ record, mouseConfig }: HeldDevice): MouseButton[] {
  const stored = record.value.buttonList;
  const buttons = mouseConfig?.buttonList ?? [];
  if (!stored?.length) return buttons;
  return buttons.map((button) => ({
    ...button,
    userKey: stored.find(({ value }) => value === button.value)?.userKey,
  }));
}

/** Gives a button an action; the record follows when the mouse has taken it. */
export function setMouseButton(mouse: HeldDevice, value: number, action: UserKey) {
  const buttons = plainCopy(mouseButtonsOf(mouse));
  const button = buttons.find((each) => each.value === value);
  if (!button) return Promise.resolve(false);
  button.userKey = plainCopy(action);
  return sendStep('setKeyData', mouse.deviceId, buttons);
}
