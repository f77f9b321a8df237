import { AwsV4Signer } from 'aws4fetch';

/** Lets one file into a storage, for a short while. */
export interface StoragePermit {
  secret_id: string;
  secret_key: string;
  security_token: string;
  region: string;
  protocol: string;
  /** The host of the bucket itself. */
  host: string;
  /** The name that the file gets there. */
  key: string;
}

interface StorageOptions {
  /** Files that are larger go in slices of this size. */
  sliceSize: number;
  signal: AbortSignal;
  /** Told the part that has arrived, from 0 to 1. */
  onProgress: (fraction: number) => void;
}

/** An upload that stands still for so long has failed. */
const STALL_TIME = 60_000;
const SLICE_TRIES = 3;

function send(
  method: string,
  url: URL,
  body: Blob | string,
  signal: AbortSignal,
  onSent?: (bytes: number) => void,
) {
  signal.throwIfAborted();
  // `fetch` can't tell how much of a body has left.
  const request = new XMLHttpRequest();
  const stop = () => request.abort();
  let stall: ReturnType<typeof setTimeout>;
  const keepWaiting = () => {
    clearTimeout(stall);
    stall = setTimeout(stop, STALL_TIME);
  };
  return new Promise<XMLHttpRequest>((resolve, reject) => {
    request.upload.addEventListener('progress', ({ loaded }) => {
      keepWaiting();
      onSent?.(loaded);
    });
    request.addEventListener('loadend', () => {
      clearTimeout(stall);
      signal.removeEventListener('abort', stop);
      if (request.status >= 200 && request.status < 300) resolve(request);
      else reject(new Error(`The storage answered ${request.status || 'nothing'}`));
    });
    signal.addEventListener('abort', stop);
    request.open(method, url);
    keepWaiting();
    request.send(body);
  });
}

/** Stores a file in a storage that speaks the S3 protocol. */
export async function storeObject(
  file: File,
  permit: StoragePermit,
  { sliceSize, signal, onProgress }: StorageOptions,
) {
  const { protocol, host, key } = permit;
  const address = `${protocol}://${host}/${key.split('/').map(encodeURIComponent).join('/')}`;

  async function ask(
    method: string,
    query: Record<string, string>,
    body: Blob | string,
    onSent?: (bytes: number) => void,
  ) {
    const signer = new AwsV4Signer({
      method,
      url: `${address}?${new URLSearchParams(query)}`,
      accessKeyId: permit.secret_id,
      secretAccessKey: permit.secret_key,
      sessionToken: permit.security_token,
      region: permit.region,
      service: 's3',
      signQuery: true,
    });
    return send(method, (await signer.sign()).url, body, signal, onSent);
  }

  async function put(query: Record<string, string>, start: number, tries = SLICE_TRIES): Promise<string> {
    const slice = file.slice(start, start + sliceSize, file.type);
    try {
      const answer = await ask('PUT', query, slice, (bytes) => onProgress((start + bytes) / file.size));
      return answer.getResponseHeader('ETag') ?? '';
    } catch (error) {
      if (signal.aborted || tries === 1) throw error;
      return put(query, start, tries - 1);
    }
  }

  if (file.size <= sliceSize) return void (await put({}, 0));

  // An empty body tells the type of the whole.
  const begun = await ask('POST', { uploads: '' }, new Blob([], { type: file.type }));
  const uploadId = /<UploadId>([^<]+)</.exec(begun.responseText)?.[1];
  if (!uploadId) throw new Error('The storage began no upload');
  let slices = '';
  for (let number = 1; (number - 1) * sliceSize < file.size; number++) {
    const tag = await put({ partNumber: String(number), uploadId }, (number - 1) * sliceSize);
    slices += `<Part><PartNumber>${number}</PartNumber><ETag>${tag}</ETag></Part>`;
  }
  const list = `<CompleteMultipartUpload>${slices}</CompleteMultipartUpload>`;
  const { responseText } = await ask('POST', { uploadId }, list);
  // It may find out late, after it has answered that all is well.
  if (responseText.includes('<Error>'))
    throw new Error(`The storage didn't join the slices: ${responseText}`);
}
