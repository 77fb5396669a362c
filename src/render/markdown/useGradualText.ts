import { useEffect, useReducer, useRef } from 'react';
import { nextTask } from '../../foundation/async/nextTask';

/** In characters. So much is drawn in one task. */
const PORTION_LENGTH = 64_000;

/**
 * Incremental rendering: of a text that is too long to be drawn at once, each task shows a portion more, and the page
 * answers the reader in between. Text that is on the page already stays there. `isInCode` tells whether what is shown
 * ends within a code block, which is always drawn as a whole.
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
