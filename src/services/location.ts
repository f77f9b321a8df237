import * as v from 'valibot';
import { build } from '@/config/build';

const TIMEOUT = 5000;

const coordinate = v.nullish(
  v.pipe(
    v.union([v.number(), v.string()]),
    v.transform(Number.parseFloat as (value: number | string) => number),
    v.finite(),
  ),
);
const name = v.nullish(v.string());

/** Providers name the coordinates in one of two ways, and give them as numbers or as texts. */
const answer = v.pipe(
  v.object({
    lat: coordinate,
    latitude: coordinate,
    lon: coordinate,
    longitude: coordinate,
    city: name,
    cc: name,
  }),
  v.transform(({ lat, latitude, lon, longitude, city, cc }) => ({
    lat: lat ?? latitude,
    lon: lon ?? longitude,
    city: city ?? cc ?? '',
  })),
  v.object({ lat: v.number(), lon: v.number(), city: v.string() }),
);
type IpLocation = v.InferOutput<typeof answer>;

async function askProvider(address: string): Promise<IpLocation> {
  const response = await fetch(address, { signal: AbortSignal.timeout(TIMEOUT) });
  if (!response.ok) throw new Error(`HTTP status ${response.status}`);
  return v.parse(answer, await response.json());
}

/** Where this computer's network address is; the first configured provider that knows it answers. */
export async function getIpLocation(): Promise<IpLocation> {
  for (const address of build.locationUrls) {
    try {
      return await askProvider(address);
    } catch (error) {
      console.warn(`The location provider "${address}" gave no location`, error);
    }
  }
  throw new Error('所有IP定位API均失败');
}
