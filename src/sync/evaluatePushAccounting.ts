export type PushErrors = { index: number }[];

/**
 * Returns which changes of a batch the cloud has not accepted. If the numbers in its response don't add up, that is all
 * of them: a change may leave the queue only when the cloud certainly has it.
 */
export function evaluatePushAccounting(
  count: number,
  applied: number,
  errors: PushErrors = [],
): { failedIndices: Set<number>; malformed: boolean } {
  const indices = errors.map(({ index }) => index);
  const failedIndices = new Set(indices);
  const isPosition = (index: number) => Number.isInteger(index) && index >= 0 && index < count;
  const addsUp =
    Number.isInteger(applied) &&
    applied >= 0 &&
    indices.every(isPosition) &&
    failedIndices.size === indices.length &&
    applied + failedIndices.size === count;
  if (addsUp) return { failedIndices, malformed: false };
  return { failedIndices: new Set(Array.from({ length: count }, (_, position) => position)), malformed: true };
}
