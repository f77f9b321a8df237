import type { KeyboardConfig } from '@/config/deviceConfig';
import type { LayoutKey, UserKey, WheelKey } from '@/records/deviceRecord';
import { decodeKeyAction, encodeKeyAction } from '@/protocol/default/keyActions';
import { currentDevice } from '@/store/deviceTable';
import { deviceKeys } from './deviceKeys';
import type { Layer } from './keyBindings';

/** An action as the device gives it back: vocabulary rows carry more than a slot holds. */
function readBack(action: UserKey, config: KeyboardConfig): UserKey | undefined {
  const bytes = new Uint8Array(4);
  encodeKeyAction(bytes, 0, action, 'Key');
  const [pageType = 0, param1 = 0, param2 = 0, param3 = 0] = bytes;
  return decodeKeyAction({ pageType, param1, param2, param3 }, config);
}

/** Whether a key does anything but send its own character. */
export const hasOtherAction = ({ userKey, keyCode }: { userKey?: UserKey; keyCode?: number }) =>
  userKey !== undefined && (userKey.page !== 'KEYBOARD' || userKey.value !== keyCode);

/** A knob key's own text names what the factory made it do. */
export const isWheelKeyChanged = ({ text, userKey }: WheelKey) =>
  userKey !== undefined && userKey.text !== text;

/** Whether a key does something else than the factory made it do. */
export function isKeyChanged(key: LayoutKey, layer: Layer): boolean {
  const action = key.userKey;
  const config = currentDevice.value?.keyboardConfig;
  const factory = deviceKeys.defaultFnKeyMatrix.value;
  if (layer !== 'fn' || factory.length === 0 || !config) return hasOtherAction(key);
  const slot = factory[key.value];
  const original = slot && decodeKeyAction(slot, config);
  const current = action && readBack(action, config);
  if (!original || !current) return Boolean(original) !== Boolean(current);
  const fields = ['value', 'param1', 'param2', 'param3'] as const;
  return (
    original.page !== current.page || fields.some((field) => (original[field] ?? 0) !== (current[field] ?? 0))
  );
}
