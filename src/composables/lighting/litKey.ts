import type { LayoutKey } from '@/config/deviceConfig';

/** A key with nothing on it but its colour; an unlit key has none. */
export function litKey(key: LayoutKey, color?: string): LayoutKey {
  const { userKey: _action, text: _text, bgColor: _color, ...plain } = key;
  return { ...plain, name: '', ...(color && { bgColor: color }) };
}
