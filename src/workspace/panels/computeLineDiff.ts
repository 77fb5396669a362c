interface DiffLine {
  type: 'context' | 'add' | 'remove';
  content: string;
  /** Starts at 1. Missing for an added line. */
  oldNum?: number;
  /** Starts at 1. Missing for a removed line. */
  newNum?: number;
}

/** The product of both line counts. Longer texts are compared by line number, which needs no table. */
const LINE_DIFF_MAX_CELLS = 100_000;

/** Returns the shortest list of changes from one text to the other, in whole lines. */
export function computeLineDiff(before: string, after: string): DiffLine[] {
  const oldLines = before.split('\n');
  const newLines = after.split('\n');
  if (oldLines.length * newLines.length > LINE_DIFF_MAX_CELLS) return positionalLineDiff(oldLines, newLines);

  const common = countCommonLines(oldLines, newLines);
  const diff: DiffLine[] = [];
  let oldNum = oldLines.length;
  let newNum = newLines.length;
  while (oldNum > 0 || newNum > 0) {
    const oldLine = oldLines[oldNum - 1] ?? '';
    const newLine = newLines[newNum - 1] ?? '';
    if (oldNum > 0 && newNum > 0 && oldLine === newLine) {
      diff.push({ type: 'context', content: oldLine, oldNum, newNum });
      oldNum -= 1;
      newNum -= 1;
    } else if (newNum > 0 && (oldNum === 0 || common(oldNum, newNum - 1) >= common(oldNum - 1, newNum))) {
      diff.push({ type: 'add', content: newLine, newNum });
      newNum -= 1;
    } else {
      diff.push({ type: 'remove', content: oldLine, oldNum });
      oldNum -= 1;
    }
  }
  return diff.reverse();
}

/** Longest common subsequence: returns a function with its length for the first lines of both texts. */
function countCommonLines(oldLines: readonly string[], newLines: readonly string[]) {
  const width = newLines.length + 1;
  const counts = new Uint32Array((oldLines.length + 1) * width);
  const common = (oldCount: number, newCount: number) => counts[oldCount * width + newCount] ?? 0;
  oldLines.forEach((oldLine, row) => {
    newLines.forEach((newLine, column) => {
      counts[(row + 1) * width + column + 1] =
        oldLine === newLine ? common(row, column) + 1 : Math.max(common(row, column + 1), common(row + 1, column));
    });
  });
  return common;
}

function positionalLineDiff(oldLines: readonly string[], newLines: readonly string[]): DiffLine[] {
  return Array.from({ length: Math.max(oldLines.length, newLines.length) }).flatMap((_, index): DiffLine[] => {
    const [oldLine, newLine, number] = [oldLines[index], newLines[index], index + 1];
    if (oldLine !== undefined && oldLine === newLine) {
      return [{ type: 'context', content: oldLine, oldNum: number, newNum: number }];
    }
    return [
      ...(oldLine === undefined ? [] : [{ type: 'remove' as const, content: oldLine, oldNum: number }]),
      ...(newLine === undefined ? [] : [{ type: 'add' as const, content: newLine, newNum: number }]),
    ];
  });
}
