import * as v from 'valibot';
import { userKeySchema, type UserKey } from '@/records/deviceRecord';

/** Anything can be dropped on a key: only a whole key action passes. */
const dropped = v.pipe(
  v.string(),
  v.parseJson(),
  userKeySchema,
  v.check(({ page }) => page !== 'DEFAULT'),
);

/** The action that a drag carries, or nothing when the dropped data is none. */
export function readDroppedAction(event: DragEvent): UserKey | undefined {
  const text = event.dataTransfer?.getData('application/json');
  if (!text) return undefined;
  const { success, output } = v.safeParse(dropped, text);
  if (success) return output as UserKey;
  console.warn('The dropped data is no key action');
  return undefined;
}
