/**
 * The program's page with simulated devices in place of the browser's HID access.
 *
 * `?devices=magnetic,screens,mouse` names what is plugged in at the start (`?devices=` nothing), `&ask` leaves
 * them to the browser's chooser, `&layout=tech` chooses the layout. In the console, `simulator.kavri8k.unplug()` and the like.
 * A calibration takes the strokes of the real keyboard; with `&strokes` the keys press themselves.
 * `&service=/maker` names the maker's web service, which a journey answers itself.
 * The page runs as on Windows, with the companion service beside it; `&companion=off` takes that away.
 * `&installer=https://...` tells where the companion can be had.
 * `&import` offers the import of dot-matrix animations, which no edition does yet.
 * Devices keep their memory over reloads and restarts, as real ones do.
 */
import { build } from '../src/config/build';
import { layoutNames } from '../src/config/layoutNames';
import { SimulatedCompanion } from './companion';
import { analog, install, kavri1k, kavri8k, magnetic, mouse, receiver, screens, SimulatedHid } from './index';
import { followTyping, pressByItself } from './fingers';
import { serveSimulatedModels } from './records';

const STORAGE_KEY = 'simulated-devices';
const ANSWER_TIME = 1;
const LONGEST_EXACT_WAIT = 10;

/** Browsers stretch short timers; messages to oneself keep the time, and let the page work in between. */
function waitExactly(respond: () => void, ms: number) {
  const end = performance.now() + ms;
  if (ms > LONGEST_EXACT_WAIT) return void setTimeout(respond, ms);
  const { port1, port2 } = new MessageChannel();
  port1.addEventListener('message', () => {
    if (performance.now() < end) return port2.postMessage(null);
    port1.close();
    respond();
  });
  port1.start();
  port2.postMessage(null);
}

const hid = new SimulatedHid();
const devices = {
  kavri8k: kavri8k(),
  kavri1k: kavri1k(),
  receiver: receiver(),
  magnetic: magnetic(),
  analog: analog(),
  screens: screens(),
  mouse: mouse(),
};
let isForgotten = false;

function save() {
  if (isForgotten) return;
  const saved = Object.entries(devices).map(([name, device]) => [name, device.firmware.save()]);
  localStorage.setItem(STORAGE_KEY, JSON.stringify(Object.fromEntries(saved)));
}

let saving: ReturnType<typeof setTimeout> | undefined;
function saveSoon() {
  clearTimeout(saving);
  saving = setTimeout(save, 200);
}

/** Gives all devices their factory memory and starts the page again. */
function factoryFresh() {
  isForgotten = true;
  localStorage.removeItem(STORAGE_KEY);
  location.reload();
}

const companion = new SimulatedCompanion();
const simulator = { hid, ...devices, companion, factoryFresh };

declare global {
  interface Window {
    /** The simulated devices, for the console and for journeys. */
    simulator: typeof simulator;
  }
}

function start() {
  const query = new URLSearchParams(location.search);
  const wanted = (query.get('devices') ?? 'kavri8k,kavri1k').split(',');
  let memories: Record<string, string> = {};
  try {
    memories = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
  } catch (error) {
    console.warn('The memory of the simulated devices was unreadable; they start fresh', error);
  }
  for (const [name, device] of Object.entries(devices)) {
    if (memories[name]) device.firmware.restore(memories[name]);
    device.latency = ANSWER_TIME;
    device.wait = waitExactly;
    device.granted = !query.has('ask');
    device.onReceived = saveSoon;
    device.plug(hid);
    if (!wanted.includes(name)) device.unplug();
  }
  addEventListener('pagehide', save);
  Object.defineProperty(navigator, 'userAgent', {
    value: navigator.userAgent.replace(/\([^)]*\)/, '(Windows NT 10.0; Win64; x64)'),
  });
  companion.isRunning = query.get('companion') !== 'off';
  companion.install();
  serveSimulatedModels();
  install(hid);
  build.layout = layoutNames.find((name) => name === query.get('layout')) ?? build.layout;
  build.hasLedImport = query.has('import');
  build.installerUrl = query.get('installer') ?? build.installerUrl;
  build.apiUrl = query.get('service') ?? build.apiUrl;
  const samplers = [devices.magnetic, devices.analog];
  followTyping(samplers);
  if (query.has('strokes')) for (const keyboard of samplers) void pressByItself(keyboard);
  window.simulator = simulator;
}

start();
// Not awaited: the program's chunks import from this one, which would wait for them.
void import('../src/main.ts');
