import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { findBrowser } from '../host/findBrowser.ts';

function isDebian() {
  try {
    return /^ID=debian$/m.test(readFileSync('/etc/os-release', 'utf8'));
  } catch {
    return false;
  }
}

/** The browser that the journeys run in. Root on Debian gets it installed; others are told what to do. */
export function provideBrowser(): string {
  const found = findBrowser();
  if (found) return found;
  if (process.getuid?.() === 0 && isDebian()) {
    console.log("Installing Debian's Chromium for the journeys...");
    const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } } as const;
    execFileSync('apt-get', ['update', '-q'], options);
    execFileSync(
      'apt-get',
      ['install', '-qy', '--no-install-recommends', 'chromium', 'fonts-liberation'],
      options,
    );
    const installed = findBrowser();
    if (installed) return installed;
  }
  throw new Error(
    'The journeys need Chromium, Chrome or Edge: install one, or name one in CONFIGURATOR_BROWSER.',
  );
}
