/** Timeout: fails with the given text when nothing comes of the work in time. What it does later counts for nobody. */
export function withTimeLimit<Result>(work: Promise<Result>, limitMs: number, failure: string): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(failure)), limitMs);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
