/*
 * Tests the weather and location lookups against a local HTTP server, so that real requests,
 * status codes and JSON pass through the code. Both lookups read their addresses from the shared
 * `build` object at each call: a test points it at the server, and `afterEach` puts the settings
 * back.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { build } from '@/config/build';
import { answerJson, startLocalServer } from '../../tests/localServer';
import { getIpLocation } from './location';
import { getCurrentWeather, toWeatherIndex } from './weather';

/**
 * A shallow copy: a test has to replace a list such as `locationUrls`, as changes inside the old
 * one would outlast the restore.
 */
const configured = { ...build };
afterEach(() => Object.assign(build, configured));

it.each([
  [800, 0],
  [505, 1],
  [521, 6],
  [522, 7],
  [614, 1],
  [615, 23],
  [781, 16],
  [undefined, 1],
])('shows weather condition %s as %s', (condition, index) => expect(toWeatherIndex(condition)).toBe(index));

it('reads the weather, with zeros for what is missing', async () => {
  // 'lat=1' matches latitude 1.5 but not 41, so the second request gets an empty object.
  const { url, requests } = await startLocalServer((request, response) =>
    answerJson(
      response,
      request.url.includes('lat=1') ? { main: { temp: -0.5, temp_max: 2.5, humidity: 'x' } } : {},
    ),
  );
  Object.assign(build, { weatherUrl: url, weatherApiKey: 'key' });
  const nothing = { currentTemp: 0, maxTemp: 0, minTemp: 0, humidity: 0, weather: 1 };
  // The -0.5 must come out as 0, since `toEqual` tells -0 from 0; 2.5 rounds to 3, and the text
  // 'x' counts as missing.
  expect(await getCurrentWeather(1.5, 29)).toEqual({ ...nothing, maxTemp: 3 });
  expect(await getCurrentWeather(41, 29)).toEqual(nothing);
  expect(requests[0]?.url).toBe('/data/2.5/weather?lat=1.5&lon=29&appid=key&units=metric&lang=zh_cn');
});

it('goes on to the next location provider until one knows the coordinates', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const answers: Record<string, unknown> = {
    '/empty': {},
    '/page': 'no object',
    '/texts': { latitude: '41.0', longitude: '29.0' },
  };
  const { url } = await startLocalServer((request, response) =>
    answerJson(response, answers[request.url], answers[request.url] ? 200 : 500),
  );
  build.locationUrls = ['/broken', '/empty', '/page', '/texts'].map((path) => url + path);
  expect(await getIpLocation()).toEqual({ lat: 41, lon: 29, city: '' });
  build.locationUrls.pop();
  await expect(getIpLocation()).rejects.toThrow('所有IP定位API均失败');
});
