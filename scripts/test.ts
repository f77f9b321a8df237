/*
 * Runs types, lint, build, unit tests and journeys in turn and sums them up as passed and failed.
 * A failed step adds to the shared total and troubles instead of stopping the later ones, and the
 * total sets the exit code at the end. Test reports pass through a temporary folder that is
 * removed before the summary.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { provideBrowser } from './browser.ts';
import { countJourneys, countUnitTests, type Count } from './testReports.ts';

const npm = process.env.npm_execpath ?? '';
if (!npm) throw new Error('Start the tests with "npm test".');
const reports = mkdtempSync(join(tmpdir(), 'reports-'));
const total: Count = { passed: 0, failed: 0 };
const troubles: string[] = [];

function npmRun(script: string, args: string[] = [], env: NodeJS.ProcessEnv = {}) {
  console.log(`\n== ${script}`);
  // Without a shell, which would cut paths at their spaces.
  const { status } = spawnSync(process.execPath, [npm, 'run', '--silent', script, '--', ...args], {
    stdio: 'inherit',
    env: { ...process.env, ...env },
  });
  // The status is null when a signal ended the script or it could not start, which counts as
  // failure too.
  return status === 0;
}

/** Types, lint and build have no tests to count: each is one failure when it fails. */
function check(script: string) {
  if (!npmRun(script)) fail(`${script} failed`);
}

function fail(trouble: string) {
  troubles.push(trouble);
  total.failed += 1;
}

function runTests(script: string, args: string[], env: NodeJS.ProcessEnv, count: (report: string) => Count) {
  const succeeded = npmRun(script, args, env);
  try {
    const { passed, failed } = count(readFileSync(join(reports, `${script}.json`), 'utf8'));
    total.passed += passed;
    total.failed += failed;
    // A non-zero exit status adds a failure only when the report shows none, so failed tests
    // aren't counted twice: 5 passed, 0 failed and a bad status give 1 failure.
    if (failed > 0) troubles.push(`${script}: ${failed} failed`);
    else if (!succeeded) fail(`${script} ended with an error`);
    else if (passed === 0) fail(`${script} ran no test`);
  } catch (error) {
    fail(`${script} left no readable report: ${(error as Error).message}`);
  }
}

check('types');
check('lint');
check('build');
/**
 * The name must match the script's, as runTests reads the report from `unit.json` for the script
 * `unit`.
 */
const unitReport = join(reports, 'unit.json');
runTests(
  'unit',
  ['--reporter=default', '--reporter=json', `--outputFile.json=${unitReport}`],
  {},
  countUnitTests,
);
try {
  provideBrowser();
  const env = { PLAYWRIGHT_JSON_OUTPUT_FILE: join(reports, 'journeys.json') };
  runTests('journeys', ['--reporter=list,json'], env, countJourneys);
} catch (error) {
  // Without a browser the journeys are skipped and count as one failure, and the summary still
  // appears.
  fail((error as Error).message);
}
rmSync(reports, { recursive: true, force: true });

console.log(`\n${troubles.join('\n')}`);
console.log(`${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed > 0 ? 1 : 0;
