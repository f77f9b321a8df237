export interface HttpOptions {
  method?: string;
  headers?: Record<string, string>;
  /** For a GET the source of the query, when `params` is absent. */
  body?: object | string | FormData;
  params?: object;
  /** How long the response head may take, in milliseconds. */
  timeout?: number;
  /** And the body after it. */
  bodyTimeout?: number;
  credentials?: RequestCredentials;
  responseType?: 'auto' | 'arraybuffer';
  /** Lets the caller give the request up. */
  signal?: AbortSignal;
}

interface HttpResult<T = unknown> {
  data: T;
  status: number;
  statusText: string;
  headers: Headers;
}

/** The server answered, but with no success. */
export class StatusError extends Error {
  constructor(
    readonly status: number,
    text: string,
  ) {
    super(`HTTP Error: ${status} ${text}`);
  }
}

const textOf = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value));

/** Writes an object as a query: one pair for each element of an array, JSON for any other object. */
export function buildQueryString(source: object): string {
  const query = new URLSearchParams();
  for (const [key, value] of Object.entries(source) as [string, unknown][]) {
    if (value === null || value === undefined) continue;
    if (Array.isArray(value)) value.forEach((element) => query.append(key, String(element)));
    else query.append(key, textOf(value));
  }
  return query.toString();
}

function withQuery(url: string, source: unknown) {
  const query = typeof source === 'object' && source !== null ? buildQueryString(source) : '';
  return query ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url;
}

async function readBody(response: Response, responseType: HttpOptions['responseType']): Promise<unknown> {
  const contentType = response.headers.get('content-type') ?? '';
  if (responseType === 'arraybuffer') return response.arrayBuffer();
  if (contentType.includes('application/json')) {
    const text = await response.text();
    return text ? JSON.parse(text) : undefined;
  }
  return contentType.includes('text/') ? response.text() : response.blob();
}

/** One HTTP request that ends in time. Anything but a success status fails. */
export async function httpRequest<T = unknown>(
  url: string,
  options: HttpOptions = {},
): Promise<HttpResult<T>> {
  const { method = 'GET', body, params, credentials = 'same-origin', responseType } = options;
  const { timeout = 5000, bodyTimeout = 60_000 } = options;
  const headers = new Headers({ 'Content-Type': 'application/json' });
  for (const [name, value] of Object.entries(options.headers ?? {})) headers.set(name, value);
  const request: RequestInit = { method, headers, credentials };
  if (method === 'GET') {
    url = withQuery(url, params ?? body);
  } else if (body instanceof FormData) {
    headers.delete('Content-Type'); // the platform adds the boundary
    request.body = body;
  } else if (body) {
    request.body = typeof body === 'object' ? JSON.stringify(body) : body;
  }

  const cancel = new AbortController();
  const cancelAfter = (ms: number) => setTimeout(() => cancel.abort(new Error(`请求超时 (${ms}ms)`)), ms);
  let timer = cancelAfter(timeout);
  const signal = options.signal ? AbortSignal.any([cancel.signal, options.signal]) : cancel.signal;
  try {
    const response = await fetch(url, { ...request, signal });
    clearTimeout(timer);
    timer = cancelAfter(bodyTimeout);
    const data = (await readBody(response, responseType)) as T;
    const { ok, status, statusText, headers: answered } = response;
    if (!ok) throw new StatusError(status, statusText);
    return { data, status, statusText, headers: answered };
  } catch (error) {
    if (cancel.signal.aborted) throw cancel.signal.reason;
    throw error instanceof Error ? error : new Error('未知请求错误', { cause: error });
  } finally {
    clearTimeout(timer);
  }
}
