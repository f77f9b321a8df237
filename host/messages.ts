type Catalogue = Record<string, unknown>;

let catalogue: Catalogue = {};
const listeners = new Set<() => void>();

/** Replaces the host's texts by those of the page's current language. */
export function setHostMessages(messages: Catalogue) {
  catalogue = messages;
  for (const listener of listeners) listener();
}

/** Runs the listener after each change of the texts; the answer removes it again. */
export function onMessagesChanged(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

const property = (from: unknown, name: string): unknown =>
  typeof from === 'object' && from !== null && Object.hasOwn(from, name)
    ? (from as Catalogue)[name]
    : undefined;

/** The text of a key, or the key itself while no text is known. */
export function translateMain(key: string, parameters?: Record<string, unknown>): string {
  const found = Object.hasOwn(catalogue, key)
    ? catalogue[key]
    : key.split('.').reduce<unknown>(property, catalogue);
  const text = typeof found === 'string' && found !== '' ? found : key;
  if (!parameters) return text;
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(parameters, name) ? String(parameters[name]) : placeholder,
  );
}
