/** A deep copy without reactivity; records hold JSON data only, and `structuredClone` refuses proxies. */
export function plainCopy<T>(value: T): T {
  return value === undefined ? value : (JSON.parse(JSON.stringify(value)) as T);
}
