export type PushErrors = { index: number }[];

/**
 * Which changes of a batch the cloud has not taken. All of them, when the numbers in its answer don't add up: a change
 * is forgotten here only when the cloud surely has it.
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
