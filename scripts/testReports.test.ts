/*
 * Feeds small handmade reports to both counters, to show that failures outside any single test
 * still reach the failed count.
 */
import { expect, test } from 'vitest';
import { countJourneys, countUnitTests } from './testReports.ts';

test('a test file that does not load counts as a failure', () => {
  const report = {
    numPassedTests: 3,
    numFailedTests: 1,
    testResults: [
      { status: 'failed', assertionResults: [{ status: 'failed' }, { status: 'passed' }] },
      { status: 'passed', assertionResults: [{ status: 'passed' }, { status: 'passed' }] },
      { status: 'failed', assertionResults: [] },
    ],
  };
  // The first file's failure is already in numFailedTests; the third failed without a failed test
  // and adds one: 1 + 1 = 2.
  expect(countUnitTests(JSON.stringify(report))).toEqual({ passed: 3, failed: 2 });
});

test('an error outside the journeys counts as a failure', () => {
  const report = { stats: { expected: 2, unexpected: 1, flaky: 0 }, errors: [{ message: 'no server' }] };
  expect(countJourneys(JSON.stringify(report))).toEqual({ passed: 2, failed: 2 });
});
