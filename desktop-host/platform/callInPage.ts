import type { PageTarget } from './pageTargets';

/** The protocol takes several short messages far faster than a long one. */
const SLICE_LENGTH = 256 * 1024;

let lastCall = 0;

/** Runs a function in a page, out of reach of the page's own scripts. Arguments and result hold what JSON can hold. */
export async function callInPage<Args extends unknown[], Result>(
  { session, id }: PageTarget,
  run: (...args: Args) => Result,
  ...args: Args
): Promise<Awaited<Result>> {
  const { executionContextId: contextId } = await session.send('Page.createIsolatedWorld', { frameId: id });
  const slices = `slices${++lastCall}`;
  session.post('Runtime.evaluate', { expression: `globalThis.${slices} = []`, contextId });
  const text = JSON.stringify(args);
  for (let start = 0; start < text.length; start += SLICE_LENGTH) {
    const slice = JSON.stringify(text.slice(start, start + SLICE_LENGTH));
    session.post('Runtime.evaluate', { expression: `${slices}.push(${slice})`, contextId });
  }
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression: `(${run})(...JSON.parse(${slices}.splice(0).join('')))`,
    contextId,
    awaitPromise: true,
    returnByValue: true,
    // Some things a page may only do for its user, and the host asks on the user's behalf.
    userGesture: true,
  });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  return result.value;
}
