import * as v from 'valibot';
import { build } from '@/config/build';
import { readToken } from '@/store/session';
import { requireSecureAddress } from '@/utils/trustedDownload';
import { httpRequest, type HttpOptions } from '../http';

const TIMEOUT = 60_000;

const envelope = v.looseObject({
  code: v.number(),
  msg: v.optional(v.nullable(v.string())),
  data: v.optional(v.unknown()),
});

/** What the maker's service answers; `code` 1 means success. */
export interface ApiAnswer<T = unknown> {
  code: number;
  /** The service's own words for the user. */
  msg: string;
  data: T | undefined;
}

/** What a success brought; a refusal fails. */
export function dataOf<T>({ code, msg, data }: ApiAnswer<T>) {
  if (code !== 1) throw new Error(`The web service refused: ${msg || code}`);
  return data as T;
}

/** Whether this build knows a service to ask. */
export const hasApi = () => build.apiUrl !== '';

/** Services send numbers, nothing or null where a text is meant. */
export const looseText = v.optional(
  v.pipe(
    v.nullable(v.union([v.string(), v.number()])),
    v.transform((value) => String(value ?? '')),
  ),
  '',
);
export const anything = v.unknown();

export const post = (body: object, signal?: AbortSignal) => ({ method: 'POST', body, signal }) as const;

/**
 * Sends one request to the maker's service, in the name of whoever is signed in.
 * Data of another form than `schema` is an answer that can't be read, and fails like one that never came.
 */
export async function askApi<S extends v.GenericSchema>(
  path: string,
  schema: S,
  options: HttpOptions = {},
): Promise<ApiAnswer<v.InferOutput<S>>> {
  if (!hasApi()) throw new Error('No web service is configured');
  // Passwords and tokens travel here.
  requireSecureAddress(build.apiUrl);
  const headers = { token: await readToken(), ...options.headers };
  const { data: body } = await httpRequest(build.apiUrl + path, { timeout: TIMEOUT, ...options, headers });
  const { code, msg, data } = v.parse(envelope, body);
  // A refusal carries whatever it likes beside its words.
  return { code, msg: msg ?? '', data: code === 1 ? v.parse(schema, data) : undefined };
}
