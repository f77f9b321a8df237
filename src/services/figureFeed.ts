/*
 * Sends the computer's load and temperatures, together with the weather, to the keyboard's screen
 * once at the start and then every 8 seconds. Module state holds at most one run, and its object
 * doubles as an identity: after waiting, a round compares it with `run` to learn whether it was
 * stopped or replaced meanwhile. A busy flag keeps rounds from overlapping and pauses them while
 * the user is being asked about the companion.
 */
import { sendReport } from '@/protocol/sendReport';
import { t } from '@/i18n';
import { isWindows } from '@/utils/platform';
import { workerClearInterval, workerSetInterval } from '@/utils/workerTimers';
import {
  downloadCompanionInstaller,
  getHardwareInfo,
  hasCompanionInstaller,
  type HardwareInfo,
} from './companion';
import { getIpLocation } from './location';
import { getCurrentWeather, isWeatherConfigured, type WeatherData } from './weather';

/** Feeds a keyboard's screen with the computer's load and temperatures and the local weather. */
const PERIOD = 8000;

interface Run {
  timer: number;
  /** A round is under way, or the user is being asked about the missing companion. */
  isBusy: boolean;
  /**
   * Set by the first success, so the weather is fetched once in a run and not refreshed later.
   */
  hasWeather: boolean;
  /** The user knows that the companion is missing and can't be had here. */
  isTold: boolean;
}

let run: Run | undefined;
/** The last known weather outlives a run. */
let weatherData: WeatherData = { maxTemp: 0, minTemp: 0, currentTemp: 0, humidity: 0, weather: 0 };

async function updateWeather(current: Run) {
  if (current.hasWeather || !isWeatherConfigured()) return;
  try {
    const { lat, lon } = await getIpLocation();
    weatherData = await getCurrentWeather(lat, lon);
    current.hasWeather = true;
  } catch (error) {
    // Not passed on: the figures still go out, with the last known weather.
    console.warn('The weather is not known; the next round asks again', error);
  }
}

function offerCompanion(current: Run) {
  if (!hasCompanionInstaller()) {
    if (!current.isTold) $message.error(t('music_companion_off'));
    current.isTold = true;
    // Freed at once, since no dialog will do it; the next tick tries the companion again.
    current.isBusy = false;
    return;
  }
  $dialog.warning({
    title: t('update_title'),
    content: t('music_text'),
    positiveText: t('music_btn'),
    negativeText: t('cancel'),
    maskClosable: false,
    onPositiveClick: () => void downloadCompanionInstaller(),
    // Fires however the dialog was closed, so declining also lets the feed resume.
    onAfterLeave: () => (current.isBusy = false),
  });
}

async function feed(current: Run) {
  if (current.isBusy) return;
  current.isBusy = true;
  let figures: HardwareInfo;
  try {
    figures = await getHardwareInfo();
  } catch (error) {
    console.error("The companion service doesn't answer", error);
    // A run that was stopped while waiting must not open a dialog.
    if (run === current) offerCompanion(current);
    return;
  }
  await updateWeather(current);
  // The stop may have come during either wait. The flag can stay set, because a new start makes
  // its own Run.
  if (run !== current) return;
  const { cpuUsage, cpuTemp, gpuUsage, gpuTemp } = figures;
  const load = Object.entries({ cpuUsage, cpuTemp, gpuUsage, gpuTemp });
  await sendReport('setTftScreenInfo', '', {
    ...Object.fromEntries(load.map(([name, value]) => [name, Math.floor(value || 0)])),
    ...weatherData,
  });
  current.isBusy = false;
}

export function startGetTftInfo() {
  if (!isWindows() || run) return;
  const current: Run = { timer: 0, isBusy: false, hasWeather: false, isTold: false };
  run = current;
  current.timer = workerSetInterval(() => void feed(current), PERIOD);
  // The interval fires first after a full period, so the first round is started by hand.
  void feed(current);
}

export function stopGetTftInfo() {
  if (run) workerClearInterval(run.timer);
  run = undefined;
}
