/*
 * Asks the weather service for the present weather at a pair of coordinates and reduces the answer
 * to the whole numbers of `WeatherData`. Missing settings, a timeout, an error status or an answer
 * that is no object make the call throw. Gaps inside the answer don't: the schemas put zeros
 * there, and a missing condition gets index 1.
 */
import * as v from 'valibot';
import { build } from '@/config/build';
import { buildQueryString } from './http';

/** Whole degrees Celsius, whole percent, and the index of the weather on the keyboard's screen. */
export interface WeatherData {
  maxTemp: number;
  minTemp: number;
  currentTemp: number;
  humidity: number;
  weather: number;
}

// Adding 0 turns the -0 that Math.round gives for -0.5 into 0.
const whole = v.fallback(
  v.pipe(
    v.number(),
    v.transform((value) => Math.round(value) + 0),
  ),
  0,
);
const nothing = { temp: 0, temp_max: 0, temp_min: 0, humidity: 0 };
/**
 * One unusable entry empties the whole `weather` list, so the index falls to 1; in `main`, a bad
 * field alone becomes 0 and the others stay.
 */
const weatherAnswer = v.object({
  weather: v.fallback(v.array(v.object({ id: v.number() })), []),
  main: v.fallback(v.object({ temp: whole, temp_max: whole, temp_min: whole, humidity: whole }), nothing),
});

/**
 * In milliseconds, for the headers and the body together.
 */
const TIMEOUT = 5000;

/** Condition ids [from, to] and their index on the screen; the screen's firmware owns the indices. */
const weatherIndices: [from: number, to: number, index: number][] = [
  [800, 800, 0],
  [801, 802, 1],
  [803, 804, 2],
  [200, 232, 9],
  [300, 321, 3],
  [500, 501, 4],
  [502, 504, 5],
  [511, 511, 13],
  [520, 521, 6],
  [522, 531, 7],
  [600, 600, 18],
  [601, 601, 19],
  [602, 602, 20],
  [611, 613, 23],
  [615, 616, 23],
  [620, 622, 21],
  [701, 701, 10],
  [741, 741, 10],
  [711, 711, 11],
  [721, 721, 11],
  [731, 731, 15],
  [751, 751, 15],
  [761, 761, 14],
  [762, 762, 16],
  [781, 781, 16],
];

/**
 * Ranges include both ends: 521 gives 6 and 522 gives 7. An id in none of them, such as 505, gives
 * 1. It takes `??` here, because the index 0 for 800 is a real result that `||` would turn into 1.
 */
export const toWeatherIndex = (conditionId?: number) =>
  weatherIndices.find(
    ([from, to]) => conditionId !== undefined && conditionId >= from && conditionId <= to,
  )?.[2] ?? 1;

export const isWeatherConfigured = () => Boolean(build.weatherUrl && build.weatherApiKey);

export async function getCurrentWeather(lat: number, lon: number): Promise<WeatherData> {
  if (!isWeatherConfigured()) throw new Error('No weather service is configured');
  const query = buildQueryString({ lat, lon, appid: build.weatherApiKey, units: 'metric', lang: 'zh_cn' });
  const response = await fetch(`${build.weatherUrl}/data/2.5/weather?${query}`, {
    signal: AbortSignal.timeout(TIMEOUT),
  });
  if (!response.ok) throw new Error('openweathermap http error');
  const { weather, main } = v.parse(weatherAnswer, await response.json());
  return {
    maxTemp: main.temp_max,
    minTemp: main.temp_min,
    currentTemp: main.temp,
    humidity: main.humidity,
    weather: toWeatherIndex(weather[0]?.id),
  };
}
