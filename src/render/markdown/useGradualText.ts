import { useEffect, useReducer, useRef } from 'react';
import { nextTask } from '../../foundation/async/nextTask';

/** In characters. How much is rendered in one task. */
const PORTION_LENGTH = 64_000;

/**
 * Incremental rendering: if a text is too long to be rendered at once, each task adds another portion, and the page
 * stays responsive in between. Text that is already on the page stays there. `isInCode` returns whether the current
 * portion ends within a code block, which is always rendered as a whole.
 */
export function useGradualText(text: string, isGradual: boolean, isInCode: () => boolean): string {
  const shown = useRef('');
  const [, showMore] = useReducer((count: number) => count + 1, 0);
  const shownLength = text.startsWith(shown.current) ? shown.current.length : 0;
  const isWhole = !isGradual || text.length - shownLength <= PORTION_LENGTH;
  const portion = isWhole ? text : text.slice(0, findPortionEnd(text, shownLength, shownLength > 0 && isInCode()));

  useEffect(() => {
    shown.current = portion;
    if (isWhole) return;
    let isWanted = true;
    void nextTask().then(() => isWanted && showMore());
    return () => {
      isWanted = false;
    };
  }, [portion, isWhole]);
  return portion;
}

function findPortionEnd(text: string, start: number, isInCode: boolean): number {
  const end = start + PORTION_LENGTH;
  if (!isInCode) {
    const newline = text.lastIndexOf('\n', end);
    return newline > start ? newline + 1 : end;
  }
  const fence = /^[ \t>]*(?:`{3,}|~{3,})[ \t]*$/gm;
  fence.lastIndex = start;
  return fence.exec(text) ? Math.max(fence.lastIndex, end) : text.length;
}
