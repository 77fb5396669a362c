// How long tests wait. One that fails does so within seconds, but in CI it fails for what it finds, never because the
// machine is busy.
const isPatient = Boolean(process.env.CI);

/** For something to appear or to become true. */
export const WAIT_MS = isPatient ? 90_000 : 10_000;

/** For a whole test, of which some start the app several times. */
export const TEST_MS = isPatient ? 600_000 : 120_000;
