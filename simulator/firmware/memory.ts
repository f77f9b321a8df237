/** Named memory areas of one hardware profile. */
export type Memory<Area extends string> = Record<Area, Uint8Array<ArrayBuffer>>;

export const allocate = <Area extends string>(sizes: Record<Area, number>) =>
  Object.fromEntries(
    Object.entries<number>(sizes).map(([name, size]) => [name, new Uint8Array(size)]),
  ) as Memory<Area>;

/**
 * One character for each byte, which keeps every code within the 255 that btoa accepts.
 */
const toText = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes));
const fromText = (text: string) => Uint8Array.from(atob(text), (character) => character.charCodeAt(0));

export const saveMemory = (memory: Memory<string>) =>
  Object.fromEntries(Object.entries(memory).map(([name, bytes]) => [name, toText(bytes)]));

/**
 * Areas that the memory does not know are skipped. A shorter saved one leaves the rest as it was,
 * a longer one makes set throw.
 */
export function restoreMemory(memory: Memory<string>, saved: Record<string, string>) {
  for (const [name, text] of Object.entries(saved)) memory[name]?.set(fromText(text));
}

/** What lies beyond an area reads as erased flash. */
export function readArea(area: Uint8Array, address: number, length: number) {
  // Four bytes from address 8 of a ten-byte area are its last two and then 0xff twice.
  const bytes = new Uint8Array(length).fill(0xff);
  bytes.set(area.subarray(address, address + length));
  return bytes;
}

export function writeArea(area: Uint8Array, address: number, content: Uint8Array) {
  // What would run over the end is cut off. Without the check, an address beyond the end would
  // make set throw.
  if (address < area.length) area.set(content.subarray(0, area.length - address), address);
}

/**
 * Missing bytes count as 0, so short reports still give a number.
 */
export const u16 = (bytes: Uint8Array, at: number) => (bytes[at] ?? 0) | ((bytes[at + 1] ?? 0) << 8);
export const u16BigEndian = (bytes: Uint8Array, at: number) => ((bytes[at] ?? 0) << 8) | (bytes[at + 1] ?? 0);

/** Firmware version as devices keep it: 1.23 is 0x23 0x01. */
export function versionBytes(version: string) {
  // Rounded because 1.1 * 100 is slightly more than 110 in floating point.
  const hundredths = Math.round(Number(version) * 100);
  return [
    ((Math.floor(hundredths / 10) % 10) << 4) | (hundredths % 10),
    Math.floor(hundredths / 100),
  ] as const;
}
