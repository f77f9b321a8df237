import type { FirmwareUpdateEntry } from '@/services/api/firmware';

/** The library that programs a keyboard's microcontroller through its programming interface. */
export interface IspLibrary {
  /** The 8-byte commands, in hexadecimal, that switch the chip families into programming mode. */
  entryCommands: Record<EntryCommand, string>;
  ispSetProgressCallback(callback: (progress: { status: string; process: number }) => void): void;
  ispSetEntryCommand(command: string): void;
  ispSetChipType(type: number): void;
  /** Tells whether the image was accepted. */
  ispLoadImage(image: Uint8Array): boolean;
  ispSetChecksumType(type: number): void;
  /** Has to be switched on before every run. */
  ispSetOption(isOn: boolean): void;
  ispProgram(device: HIDDevice): Promise<void>;
}

type EntryCommand = 'A' | 'B' | 'C';

const ispChipTypes: { type: number; name: string; cmd: EntryCommand }[] = [
  { type: 1, name: '248B', cmd: 'A' },
  { type: 2, name: '248', cmd: 'B' },
  { type: 3, name: '290', cmd: 'A' },
  { type: 4, name: '268', cmd: 'A' },
  { type: 5, name: '288', cmd: 'C' },
  { type: 255, name: '248B', cmd: 'C' },
];

type Loader = () => Promise<IspLibrary>;

let load: Loader | undefined;
let library: Promise<IspLibrary> | undefined;

/** An edition that ships the library says here how to load it. */
export function provideIspLibrary(loader?: Loader) {
  load = loader;
  library = undefined;
}

export const hasIspLibrary = () => load !== undefined;

/** Loads the library once; a failed load is tried again by the next call. */
export async function initIspLibrary() {
  if (!load) throw new Error('In-system programming is not available');
  library ??= load().catch((error: unknown) => {
    library = undefined;
    throw error;
  });
  return library;
}

/** The interface of the same model that takes feature reports. */
async function findProgrammingInterface({ vendorId, productId }: HIDDevice) {
  const device = (await navigator.hid.getDevices()).find(
    (device) =>
      device.vendorId === vendorId &&
      device.productId === productId &&
      device.collections.some((collection) => collection.featureReports?.length),
  );
  if (!device) throw new Error('The device has no programming interface');
  return device;
}

/** Programming that gets no further for so long won't end by itself. */
const LONGEST_STEP = 30_000;

function watchSteps() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let giveUp = () => {};
  const stalled = new Promise<never>((_, reject) => {
    giveUp = () => reject(new Error('The programming gets no further'));
  });
  stalled.catch(() => {});
  const end = () => clearTimeout(timer);
  const step = () => {
    end();
    timer = setTimeout(giveUp, LONGEST_STEP);
  };
  return { stalled, step, end };
}

export async function programChip(
  isp: IspLibrary,
  device: HIDDevice,
  image: Uint8Array,
  { hexType, csType }: FirmwareUpdateEntry,
  onProgress: (percent: number) => void,
) {
  const steps = watchSteps();
  isp.ispSetProgressCallback(({ process }) => {
    steps.step();
    onProgress(process);
  });
  if (typeof hexType === 'number') {
    const chip = ispChipTypes.find(({ type }) => type === hexType);
    const command = chip && isp.entryCommands[chip.cmd];
    if (command) isp.ispSetEntryCommand(command);
    isp.ispSetChipType(hexType === 255 ? 1 : hexType);
  }
  if (!isp.ispLoadImage(image)) throw new Error('The library refuses the firmware file');
  isp.ispSetChecksumType(typeof csType === 'number' ? csType : 0);
  isp.ispSetOption(true);
  const target = await findProgrammingInterface(device);
  steps.step();
  try {
    await Promise.race([isp.ispProgram(target), steps.stalled]);
  } finally {
    steps.end();
  }
}
