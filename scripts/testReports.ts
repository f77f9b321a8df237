/**
 * Turns the JSON reports of the unit tests and the journeys into the same pair of numbers, so that
 * their results can be added up. Text that isn't JSON throws.
 */
export interface Count {
  passed: number;
  failed: number;
}

interface UnitReport {
  numPassedTests: number;
  numFailedTests: number;
  testResults: { status: string; assertionResults: { status: string }[] }[];
}

/** A test file that fails outside its tests, while it loads say, counts as one failure. */
export function countUnitTests(report: string): Count {
  const { numPassedTests, numFailedTests, testResults } = JSON.parse(report) as UnitReport;
  // A failed file that holds a failed test is left out, since numFailedTests already includes it.
  const brokenFiles = testResults.filter(
    ({ status, assertionResults }) =>
      status === 'failed' && !assertionResults.some((test) => test.status === 'failed'),
  );
  return { passed: numPassedTests, failed: numFailedTests + brokenFiles.length };
}

interface JourneyReport {
  stats: { expected: number; unexpected: number; flaky: number };
  errors: unknown[];
}

export function countJourneys(report: string): Count {
  const { stats, errors } = JSON.parse(report) as JourneyReport;
  // Flaky journeys failed at first but passed on a retry, so they count as passed; each error
  // outside the journeys adds one failure.
  return { passed: stats.expected + stats.flaky, failed: stats.unexpected + errors.length };
}
