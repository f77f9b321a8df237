import { build } from '@/config/build';

export interface IpLocation {
  lat: number;
  lon: number;
  city: string;
}

const TIMEOUT = 5000;

/** Providers give coordinates as numbers or as texts, under one of two names. */
function coordinate(...values: unknown[]) {
  const value = values.find((value) => value !== undefined && value !== null);
  const number = typeof value === 'string' ? Number.parseFloat(value) : value;
  if (typeof number !== 'number' || !Number.isFinite(number))
    throw new Error('The answer has no coordinates');
  return number;
}

async function askProvider(address: string): Promise<IpLocation> {
  const response = await fetch(address, { signal: AbortSignal.timeout(TIMEOUT) });
  if (!response.ok) throw new Error(`HTTP status ${response.status}`);
  const answer = (await response.json()) as Record<string, unknown>;
  return {
    lat: coordinate(answer.lat, answer.latitude),
    lon: coordinate(answer.lon, answer.longitude),
    city: String(answer.city ?? answer.cc ?? ''),
  };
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
