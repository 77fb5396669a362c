interface ListItem {
  content: string;
  /** Where the content begins: the length of the marker with its space. */
  contentStart: number;
  /** The marker of the next item, with its space. */
  nextMarker: string;
}

/** A line that is drawn as a list item, with offsets in the document. */
export interface ListMarker {
  kind: 'ordered' | 'bullet';
  lineFrom: number;
  lineTo: number;
  markerFrom: number;
  /** After the space that follows the marker. */
  markerTo: number;
  /** Such as "12."; empty for bullets. */
  label: string;
}

const ORDERED_ITEM = /^((?:0|[1-9]\d*))\. (.*)$/;
const BULLET_ITEM = /^([-*+]) (.*)$/;
const MARKER = /^((?:0|[1-9]\d*)\.|[-*+]) /;
const TASK_BOX = /^\[[ xX]\](?:\s|$)/;

/** Returns null for a line without a list item. Only a marker at the very start of the line counts. */
export function parseListItem(line: string): ListItem | null {
  const [, number, orderedContent] = ORDERED_ITEM.exec(line) ?? [];
  if (number !== undefined && orderedContent !== undefined) {
    if (!isCountable(number)) return null;
    return { content: orderedContent, contentStart: number.length + 2, nextMarker: `${Number(number) + 1}. ` };
  }
  const [, bullet, content] = BULLET_ITEM.exec(line) ?? [];
  return bullet !== undefined && content !== undefined ? { content, contentStart: 2, nextMarker: `${bullet} ` } : null;
}

/**
 * Returns the marker of a line that starts at `lineFrom`. Returns null for tasks, because their "- [ ]" stays visible.
 */
export function findListMarker(line: string, lineFrom: number): ListMarker | null {
  const marker = MARKER.exec(line)?.[1];
  if (!marker) return null;
  const isOrdered = marker.endsWith('.');
  const markerLength = marker.length + 1;
  if (isOrdered ? !isCountable(marker.slice(0, -1)) : TASK_BOX.test(line.slice(markerLength))) return null;
  return {
    kind: isOrdered ? 'ordered' : 'bullet',
    lineFrom,
    lineTo: lineFrom + line.length,
    markerFrom: lineFrom,
    markerTo: lineFrom + markerLength,
    label: isOrdered ? marker : '',
  };
}

/** Leaves space for the digits, the full stop and a gap, so that the text of all items is aligned. */
export function listMarkerWidthEm({ kind, label }: Pick<ListMarker, 'kind' | 'label'>): number {
  if (kind === 'bullet') return 1.35;
  const digits = Math.max(1, label.length - 1);
  return Math.max(1.35, Math.round((digits * 0.62 + 0.35 + 0.16) * 100) / 100);
}

/** Whether the next number can be counted without losing precision. */
export function isCountable(digits: string): boolean {
  return Number(digits) < Number.MAX_SAFE_INTEGER;
}
