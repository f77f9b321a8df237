import { spawn } from 'node:child_process';
import { createRequire } from 'node:module';

const require = createRequire(import.meta.url);

interface End {
  code: number | null;
  /** What the program wrote to its error output. */
  words: string;
}

function run(
  program: string,
  args: string[],
  { timeout, quiet }: { timeout?: number; quiet?: boolean } = {},
) {
  return new Promise<End>((resolve) => {
    const child = spawn(program, args, { stdio: ['ignore', 'inherit', 'pipe'], timeout });
    let words = '';
    child.stderr.setEncoding('utf8').on('data', (text: string) => {
      words = (words + text).slice(-4000);
      if (!quiet) process.stderr.write(text);
    });
    child.once('error', (error) => resolve({ code: null, words: error.message }));
    child.once('close', (code) => resolve({ code, words }));
  });
}

/**
 * Runs the program under Electron until it ends, and fetches Electron's runtime the first time.
 * Answers with what is wrong when it can't run here.
 */
export async function runElectron(root: string): Promise<string | undefined> {
  const notice = setTimeout(() => console.log("Fetching Electron's runtime, this once..."), 2000);
  const installer = require.resolve('electron/install.js');
  const fetched = await run(process.execPath, [installer], { timeout: 600_000, quiet: true });
  clearTimeout(notice);
  if (fetched.code !== 0) {
    const [reason = 'no answer in time'] = fetched.words.trim().split('\n').filter(Boolean);
    return `Electron's runtime can't be had (${reason}).`;
  }
  const started = Date.now();
  // Like every Chromium, it refuses to run its sandbox as root.
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const { code, words } = await run(require('electron') as string, [root, ...asRoot]);
  if (code === 0) return undefined;
  if (Date.now() - started < 10_000) return `Electron doesn't run here (${words.trim().split('\n')[0]}).`;
  throw new Error(`The program ended unexpectedly.\n${words}`);
}
