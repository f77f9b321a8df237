/*
 * Serves the simulated page in a browser, or runs the program under Electron and falls back to a
 * browser when Electron answers with trouble. Stale products are rebuilt first, and a thrown error
 * ends as a message and exit code 1.
 */
import { join } from 'node:path';
import { runBrowserHost } from '../host/browser.ts';
import { buildStale, root } from './build.ts';
import { runElectron } from './electron.ts';
import { portFrom } from './port.ts';

const simulated = process.argv.includes('--simulate');
/** `npm run simulate -- devices=magnetic,mouse layout=tech` */
const options = process.argv.slice(2).filter((argument) => !argument.startsWith('--'));

try {
  // Checked before any build, so a bad setting fails at once. The limit of 65534 leaves room for
  // port + 1 below.
  const port = portFrom(process.env.CONFIGURATOR_PORT);
  if (simulated) {
    await buildStale('simulate');
    await runBrowserHost({
      folder: join(root, 'dist/simulate'),
      port: port + 1,
      profile: 'simulated',
      query: options.length ? `?${options.join('&')}` : '',
    });
  } else {
    await buildStale('page', 'host');
    const trouble = await runElectron(root);
    if (trouble) {
      console.log(`${trouble} An installed browser shows the page instead.`);
      await runBrowserHost({ folder: join(root, 'dist/page'), port, profile: 'browser' });
    }
  }
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
