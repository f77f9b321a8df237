/** Long work that can be watched, and given up. */
export interface LongWork {
  signal?: AbortSignal;
  onProgress?: (percent: number) => void;
}

/** Puts one question to a worker, which may send numbers while it works: how far it is. It ends with its answer. */
export async function askWorker<T>(
  worker: Worker,
  question: { bytes: ArrayBuffer; [detail: string]: unknown },
  { signal, onProgress }: LongWork,
): Promise<T> {
  try {
    return await new Promise<T>((resolve, reject) => {
      signal?.throwIfAborted();
      signal?.addEventListener('abort', () => reject(signal.reason));
      worker.addEventListener('message', ({ data }) =>
        typeof data === 'number' ? onProgress?.(data) : resolve(data),
      );
      worker.addEventListener('error', ({ message }) => reject(new Error(message)));
      worker.postMessage(question, [question.bytes]);
    });
  } finally {
    worker.terminate();
  }
}
