import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { servePage } from '../host/pageServer.ts';
import { buildSimulated } from './build.ts';

// A build of its own, so that runs side by side, or a build in between, don't change the page under the journeys.
const folder = mkdtempSync(join(tmpdir(), 'journeys-'));
process.once('exit', () => rmSync(folder, { recursive: true, force: true }));

await buildSimulated(folder);
const server = await servePage(folder, Number(process.env.JOURNEYS_PORT));
process.once('SIGTERM', () => {
  server.close();
  process.exit();
});
