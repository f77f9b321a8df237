import { createServer, request, type Server } from 'node:http';
import { readPageFile } from './pageFiles.ts';

const loopback = '127.0.0.1';
/** Marks a request of a second start. No web page can send it: the browser would ask this server first. */
const showHeader = 'x-configurator-show';

export interface PageServer {
  /** Address of the start page. */
  address: string;
  close(): void;
}

/** Serves the folder to this machine alone. Rejects with EADDRINUSE when the port is taken. */
export async function servePage(folder: string, port: number, onShow = () => {}): Promise<PageServer> {
  const host = `${loopback}:${port}`;
  const server: Server = createServer(async (incoming, outgoing) => {
    const answer = (status: number, headers: Record<string, string> = {}, body?: Uint8Array) =>
      outgoing.writeHead(status, headers).end(incoming.method === 'HEAD' ? undefined : body);
    // A foreign name that resolves to this machine would carry a foreign page's rights.
    if (incoming.headers.host !== host) return answer(403);
    if (incoming.method === 'POST' && incoming.headers[showHeader]) {
      answer(204, { [showHeader]: 'shown' });
      return onShow();
    }
    if (incoming.method !== 'GET' && incoming.method !== 'HEAD') return answer(405, { Allow: 'GET, HEAD' });
    const { url = '/' } = incoming;
    const path = url.replace(/[?#].*$/, '');
    if (path === '/') return answer(302, { Location: `/index.html${url.slice(1)}` });
    try {
      const { status, headers, body } = await readPageFile(folder, path);
      answer(status, headers, body);
    } catch (error) {
      console.error(`${path} could not be read:`, error);
      answer(500);
    }
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, loopback, resolve);
  });
  return {
    address: `http://${host}/index.html`,
    close: () => {
      server.close();
      server.closeAllConnections();
    },
  };
}

/** Asks the program that already serves the port to show its window; false when something else answers. */
export function showRunning(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const asking = request(
      { host: loopback, port, method: 'POST', headers: { [showHeader]: '1' }, timeout: 3000 },
      (response) => {
        response.resume();
        resolve(response.headers[showHeader] === 'shown');
      },
    );
    asking.once('timeout', () => asking.destroy());
    asking.once('error', () => resolve(false));
    asking.end();
  });
}
