/** Timeout: rejects with `failure` after `limitMs`. The work isn't cancelled, but its result is ignored. */
export function withTimeLimit<Result>(work: Promise<Result>, limitMs: number, failure: string): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(failure)), limitMs);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
