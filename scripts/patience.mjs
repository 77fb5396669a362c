// Timeouts of the tests. Short, so that a failing test fails within seconds, but long in CI, where no test may fail
// only because the machine is busy.
const isPatient = Boolean(process.env.CI);

/** For something to appear or to become true. */
export const WAIT_MS = isPatient ? 90_000 : 10_000;

/** For a whole test. Some start the app several times. */
export const TEST_MS = isPatient ? 600_000 : 120_000;
