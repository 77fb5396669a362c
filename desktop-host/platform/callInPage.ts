import type { PageTarget } from './pageTargets';

/** Runs a function in a page, out of reach of the page's own scripts. Arguments and result hold what JSON can hold. */
export async function callInPage<Args extends unknown[], Result>(
  { session, id }: PageTarget,
  run: (...args: Args) => Result,
  ...args: Args
): Promise<Awaited<Result>> {
  const { executionContextId } = await session.send('Page.createIsolatedWorld', { frameId: id });
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression: `(${run})(${args.map((argument) => JSON.stringify(argument)).join()})`,
    contextId: executionContextId,
    awaitPromise: true,
    returnByValue: true,
    // Some things a page may only do for its user, and the host asks on the user's behalf.
    userGesture: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  return result.value;
}
