import * as v from 'valibot';
import { serializeFunctions } from '@/utils/presetFunctions';
import { createQueue } from '@/utils/queue';
import { workerClearTimeout, workerSetTimeout } from '@/utils/workerTimers';
import { runLightScripts, type ScriptCalls } from './scriptWorker';

/** Milliseconds that a script may take for one call, and the sandbox for its start. */
const CALL_LIMIT = 1000;
const START_LIMIT = 15_000;

/** A script took so long that it was ended. */
export class ScriptTooSlow extends Error {}
/** A script gave more than the page can bear, or something else than a text or a picture. */
export class AnswerRefused extends Error {}

const workerSource = `'use strict';
onmessage = ({ ports: [port] }) => {
  onmessage = null;
  (${runLightScripts})(port, ${serializeFunctions});
};`;

const answerText = v.pipe(
  v.string(),
  v.parseJson(),
  v.union([v.object({ error: v.string() }), v.object({ result: v.optional(v.unknown()) })]),
);

/**
 * A place for scripts that may come from strangers: a frame of no origin, without network or storage, in whose worker
 * they run. Only plain data goes in; only short texts and pictures come out. After a failure it is closed for good.
 */
export function openScriptSandbox() {
  const frame = document.createElement('iframe');
  const { port1: port, port2: workerPort } = new MessageChannel();
  const inTurn = createQueue();
  let waiting: { resolve: (result: unknown) => void; reject: (reason: Error) => void } | undefined;
  let closedBy: Error | undefined;

  function close(reason = new Error('The sandbox is closed')) {
    if (closedBy) return;
    closedBy = reason;
    port.close();
    frame.remove();
    waiting?.reject(reason);
  }

  async function nextAnswer(limit: number) {
    if (closedBy) throw closedBy;
    const result = new Promise((resolve, reject) => (waiting = { resolve, reject }));
    // In two steps: after a pause of the whole computer, the answer still gets its time.
    const expire = () => close(new ScriptTooSlow());
    let timer = workerSetTimeout(() => (timer = workerSetTimeout(expire, limit / 2)), limit / 2);
    try {
      return await result;
    } finally {
      workerClearTimeout(timer);
      waiting = undefined;
    }
  }

  port.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
    if (data === null) return close(new AnswerRefused('The script answered too much, or in no known form'));
    if (data instanceof ImageBitmap) return waiting?.resolve(data);
    const { success, output } = v.safeParse(answerText, data);
    if (!success) close(new AnswerRefused('The script answered in no known form'));
    else if ('error' in output) close(new Error(output.error));
    else waiting?.resolve(output.result);
  });
  port.start();

  frame.setAttribute('sandbox', 'allow-scripts');
  frame.hidden = true;
  frame.src = './lightScripts.html';
  // Of no origin, it can only be addressed as "any"; the page that is loaded there is ours.
  frame.addEventListener('load', () => frame.contentWindow?.postMessage(workerSource, '*', [workerPort]), {
    once: true,
  });
  document.body.append(frame);
  const started = inTurn(() => nextAnswer(START_LIMIT));
  started.catch(() => undefined);

  async function call<Name extends keyof ScriptCalls>(name: Name, ...args: Parameters<ScriptCalls[Name]>) {
    await started;
    return inTurn(async () => {
      port.postMessage([name, ...args]);
      const result = await nextAnswer(CALL_LIMIT);
      if (result instanceof ImageBitmap !== (name === 'render')) {
        close(new AnswerRefused('The script answered something else than it was asked for'));
        throw closedBy;
      }
      return result as ReturnType<ScriptCalls[Name]>;
    });
  }

  return { call, close };
}
