import type { MouseEvent } from 'react';
import { fitToWords } from './cloneSelected';

const BLOCKS = 'p, li, ul, ol, h1, h2, h3, h4, h5, h6, blockquote, pre, table, th, td, div';

/**
 * Completes the selection of a triple click. The browser ends it at the first link or formula, because these contain
 * elements that are laid out as blocks. In code, it correctly selects a line.
 */
export function selectWholeParagraphs({ detail }: MouseEvent): void {
  const selection = window.getSelection();
  if (detail < 3 || !selection?.rangeCount) return;
  const range = fitToWords(selection.getRangeAt(0));
  const first = childOfBlock(range.startContainer);
  const last = childOfBlock(range.endContainer);
  if (range.collapsed || !first || !last || first.parentElement?.matches('pre')) return;
  range.setStartBefore(endOfLine(first, 'previousSibling'));
  range.setEndAfter(endOfLine(last, 'nextSibling'));
  selection.removeAllRanges();
  selection.addRange(range);
}

/** Returns the node or its ancestor that is directly inside a block, such as a link in a paragraph. */
function childOfBlock(node: Node): Node | null {
  let child = node;
  while (child.parentElement && !child.parentElement.matches(BLOCKS)) child = child.parentElement;
  return child.parentElement && child;
}

/** Returns the last node before the next block or line break in this direction. */
function endOfLine(node: Node, direction: 'previousSibling' | 'nextSibling'): Node {
  const next = node[direction];
  const isEnd = !next || (next instanceof Element && next.matches(`br, ${BLOCKS}`));
  return isEnd ? node : endOfLine(next, direction);
}
