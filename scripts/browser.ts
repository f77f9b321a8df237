import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { findBrowser } from '../host/findBrowser.ts';

function isDebian() {
  try {
    return /^ID=debian$/m.test(readFileSync('/etc/os-release', 'utf8'));
  } catch {
    return false;
  }
}

/** The journeys measure texts, which the system's fallback font draws much wider. */
const hasFont = () => existsSync('/usr/share/fonts/truetype/liberation');

/** The browser that the journeys run in. Root on Debian gets it and its font installed; others are told what to do. */
export function provideBrowser(): string {
  const missing = [...(findBrowser() ? [] : ['chromium']), ...(hasFont() ? [] : ['fonts-liberation'])];
  if (missing.length && process.getuid?.() === 0 && isDebian()) {
    console.log(`Installing Debian's ${missing.join(' and ')} for the journeys...`);
    const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } } as const;
    execFileSync('apt-get', ['update', '-q'], options);
    execFileSync('apt-get', ['install', '-qy', '--no-install-recommends', ...missing], options);
  }
  const found = findBrowser();
  if (found) return found;
  throw new Error(
    'The journeys need Chromium, Chrome or Edge: install one, or name one in CONFIGURATOR_BROWSER.',
  );
}
