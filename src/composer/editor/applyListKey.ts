/*
 * Computes what a key does to a list, as a pure function of the text and the selection. It looks
 * only at the line where the selection starts, and returns either the whole new text with its
 * caret or null, which leaves the key to the caller.
 */
import { isCountable, parseListItem } from './listItems';

export type ListKey = 'Enter' | ' ' | 'Backspace';

export interface ListEdit {
  /** The whole new text. */
  value: string;
  selectionStart: number;
  selectionEnd: number;
  /** A list begins, an item becomes plain text, the list ends, or it continues. */
  intent: 'activate' | 'unwrap' | 'exit' | 'continue';
}

/**
 * Allows "0." and "10." but no leading zero, as in "01.".
 */
const ORDERED_MARKER = /^((?:0|[1-9]\d*))\.$/;
const BULLET_MARKER = /^[-*+]$/;

/** Returns the edit that a key makes in a list, or null if the key has its normal effect. */
export function applyListKey(text: string, start: number, end: number, key: ListKey): ListEdit | null {
  if (start > end || start < 0 || start > text.length) return null;
  // Gives 0 on the first line, where nothing is found. The search runs in a slice, because
  // `lastIndexOf` with a position of -1 would still find a line break at 0 and take the next line
  // for this one.
  const lineStart = text.slice(0, start).lastIndexOf('\n') + 1;
  const lineBreak = text.indexOf('\n', start);
  const lineEnd = lineBreak < 0 ? text.length : lineBreak;
  const column = start - lineStart;
  const item = parseListItem(text.slice(lineStart, lineEnd));

  // Only Enter replaces a selection, and only from within the content of an item. The text is
  // removed first and the caret then handled as usual: "1. a|bc|d" becomes "1. ad" with the caret
  // at 4.
  if (start !== end) {
    if (key !== 'Enter' || end > text.length || !item || column < item.contentStart) return null;
    return applyListKey(text.slice(0, start) + text.slice(end), start, start, key);
  }

  const before = text.slice(lineStart, start);
  const after = text.slice(start, lineEnd);
  const edit = (from: number, to: number, inserted: string, intent: ListEdit['intent']): ListEdit => {
    const caret = from + inserted.length;
    return {
      value: text.slice(0, from) + inserted + text.slice(to),
      selectionStart: caret,
      selectionEnd: caret,
      intent,
    };
  };

  // Comes before the check for an item, since a marker without its space isn't one yet.
  if (key === ' ') return after === '' && isBareMarker(before) ? edit(start, start, ' ', 'activate') : null;
  if (!item || column < item.contentStart) return null;
  if (key === 'Backspace') return column === item.contentStart ? edit(lineStart, start, '', 'unwrap') : null;
  // Removes the marker but keeps the line, so the caret stays on an empty one.
  if (item.content.trim() === '') return edit(lineStart, lineEnd, '', 'exit');
  // In "- one| two" the space before "two" is dropped, because the new marker brings its own.
  const skipped = /^[ \t]/.test(after) ? 1 : 0;
  return edit(start, start + skipped, `\n${item.nextMarker}`, 'continue');
}

/**
 * The digits are compared as text, so "0" counts as found.
 */
function isBareMarker(text: string): boolean {
  const digits = ORDERED_MARKER.exec(text)?.[1];
  return digits ? isCountable(digits) : BULLET_MARKER.test(text);
}
