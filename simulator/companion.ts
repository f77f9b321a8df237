import { build } from '../src/config/build';

interface UploadedKey {
  index: number;
  code: number;
  row: number;
  col: number;
}

/**
 * The service beside the program, as a page asks it: it hears a steady beat, and draws a rainbow on the keys of the
 * layout that it was told. `isRunning = false` lets every call fail, as where nobody installed it.
 */
export class SimulatedCompanion {
  isRunning = true;
  /** What it hears at a time in seconds, from 0 to 1000. */
  hear = (seconds: number) => {
    const beat = Math.exp(-5 * ((seconds * 2) % 1));
    const melody = 0.5 + 0.5 * Math.sin(seconds * 1.7);
    return {
      amplitude: Math.round(150 + 600 * beat + 250 * melody * beat),
      low: Math.round(1000 * beat),
      mid: Math.round(200 + 700 * melody),
      high: Math.round(500 * ((seconds * 4) % 1)),
    };
  };
  /** The effect that it draws, as it was told; empty while it draws none. */
  effect = '';
  #keys: UploadedKey[] = [];

  /** Answers the page's requests to the service; all others go on to the net. */
  install() {
    const fetchFromNet = window.fetch;
    window.fetch = async (input, init) => {
      const address = input instanceof Request ? input.url : String(input);
      if (!address.startsWith(build.companionUrl)) return fetchFromNet(input, init);
      if (!this.isRunning) throw new TypeError('Failed to fetch');
      return Response.json(this.#answer(new URL(address)));
    };
  }

  #answer({ pathname, search }: URL) {
    switch (pathname) {
      case '/api/audio/amplitude':
        return this.hear(performance.now() / 1000);
      case '/api/hardware/info':
        return {
          cpuTemp: 54,
          cpuUsage: 23,
          gpuTemp: 61,
          gpuUsage: 48,
          network_upload: 0,
          network_download: 0,
        };
      case '/api/keyboard/layout/base64': {
        const bytes = Uint8Array.from(atob(new URLSearchParams(search).get('data') ?? ''), (char) =>
          char.charCodeAt(0),
        );
        this.#keys = JSON.parse(new TextDecoder().decode(bytes)).layouts.keys;
        return {};
      }
      case '/api/keyboard/musiceffect':
        this.effect = search.replace('?param=', '');
        return {};
      case '/api/keyboard/musiceffect/close/':
        this.effect = '';
        return {};
      case '/api/keyboard/musiceffect/':
        return { keys: this.effect ? this.#draw() : [] };
      default:
        throw new Error(`The companion knows nothing of ${pathname}`);
    }
  }

  #draw() {
    const turn = performance.now() / 4000;
    return this.#keys.map(({ index, code, row, col }) => {
      const channel = (shift: number) =>
        Math.round(127.5 + 127.5 * Math.cos(2 * Math.PI * (turn + col / 17 + row / 12 + shift)))
          .toString(16)
          .padStart(2, '0');
      return {
        keyIndex: index,
        keyCode: code,
        row,
        col,
        color: `#${channel(0)}${channel(1 / 3)}${channel(2 / 3)}`,
      };
    });
  }
}
