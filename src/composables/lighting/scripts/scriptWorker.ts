import type { serializeFunctions } from '@/utils/presetFunctions';
import type { LightScript, RenderContext } from './lightScript';
import type { AiLightingPreset, ParameterValues } from './preset';

/** What the page asks of a light script's worker, and what it gets for it. */
export interface ScriptCalls {
  /** Evaluates a pasted preset and gives its form for the store, unchecked. */
  read: (source: string) => unknown;
  start: (run: {
    preset: AiLightingPreset;
    values: ParameterValues;
    width: number;
    height: number;
  }) => undefined;
  /** The next frame, for a moment in milliseconds. */
  render: (now: number) => ImageBitmap;
  stop: () => undefined;
}

/**
 * Runs light scripts in the sandbox's worker, where it is sent as text: it may use nothing but its arguments. Scripts
 * share its world and may break it; what they can reach is up to the sandbox, which lets only small answers out.
 */
export function runLightScripts(port: MessagePort, serialize: typeof serializeFunctions) {
  const answer = port.postMessage.bind(port);
  const { stringify } = JSON;
  /** What went wrong between two calls. */
  let fault: unknown;
  let run:
    | { script: LightScript<unknown, unknown>; context: RenderContext; state: unknown; values: unknown }
    | undefined;
  let first: number | undefined;
  let previous = 0;

  // They draw on 2D canvases, and get no workers that would outlast them or slow the computer down.
  const { apply } = Reflect;
  const { getContext } = OffscreenCanvas.prototype;
  const get2dContext = function (this: OffscreenCanvas, kind: string, options?: unknown) {
    return kind === '2d' ? apply(getContext, this, [kind, options]) : null;
  };
  Object.assign(OffscreenCanvas.prototype, { getContext: get2dContext });
  Reflect.deleteProperty(globalThis, 'Worker');
  Reflect.deleteProperty(Object.getPrototypeOf(navigator), 'gpu');

  // Scripts written for web pages make their surfaces this way.
  Object.assign(globalThis, { document: { createElement: () => new OffscreenCanvas(300, 150) } });
  addEventListener('unhandledrejection', ({ reason }) => (fault ??= reason));
  addEventListener('securitypolicyviolation', ({ blockedURI }) => {
    fault = new Error(`No access to ${blockedURI}`);
  });

  // eslint-disable-next-line no-eval -- this is the place for it
  const evaluate = (source: string): unknown => (0, eval)(`(${source}\n)`);

  function reviveFunction(body: string) {
    try {
      return evaluate(body);
    } catch {
      // Methods of an object have a form of their own.
      return Object.values(evaluate(`{${body}\n}`) as object)[0] as unknown;
    }
  }
  const revive = (preset: object) =>
    Object.fromEntries(
      Object.entries(preset).map(([name, member]: [string, unknown]) => {
        const isFunction = typeof member === 'object' && member !== null && '__fn__' in member;
        return [name, isFunction ? reviveFunction((member as unknown as { body: string }).body) : member];
      }),
    ) as unknown as LightScript<unknown, unknown>;

  const calls: ScriptCalls = {
    read(source) {
      const preset = evaluate(source.replace(/[;\s]+$/, ''));
      if (typeof preset !== 'object' || preset === null) return undefined;
      const stored = serialize(preset);
      revive(stored);
      return stored;
    },

    start({ preset, values, width, height }) {
      const canvas2d = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
      const context = { canvas2d, width, height };
      const script = revive(preset);
      first = undefined;
      run = { script, context, state: script.initialize(context, values), values };
      return undefined;
    },

    render(now) {
      const { script, context, state, values } = run!;
      const { canvas2d } = context;
      const { canvas } = canvas2d;
      canvas2d.setTransform(1, 0, 0, 1, 0, 0);
      canvas2d.globalAlpha = 1;
      canvas2d.globalCompositeOperation = 'source-over';
      canvas2d.clearRect(0, 0, canvas.width, canvas.height);
      const deltaTime = first === undefined ? 16 : now - previous;
      first ??= now;
      previous = now;
      script.render(context, state, { deltaTime, elapsedTime: now - first }, values);
      return canvas.transferToImageBitmap();
    },

    stop() {
      const ended = run;
      run = undefined;
      ended?.script.shutdown(ended.context, ended.state);
      return undefined;
    },
  };

  /** Text can be measured before it is let out. */
  const textOf = (content: { result?: unknown } | { error: string }) =>
    stringify(content, (name, value: unknown) => {
      if (typeof value === 'function') throw new Error(`The function "${name}" stands too deep`);
      return value;
    });

  port.addEventListener('message', ({ data: [name, argument] }: MessageEvent<[keyof ScriptCalls, never]>) => {
    try {
      if (fault !== undefined) throw fault;
      const result = calls[name](argument);
      if (result instanceof ImageBitmap) answer(result, [result]);
      else answer(textOf({ result }));
    } catch (error) {
      answer(textOf({ error: String(error).slice(0, 200) }));
    }
  });
  port.start();
  answer(textOf({}));
}
