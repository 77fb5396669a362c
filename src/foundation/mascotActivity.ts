import type { MascotActivityUpdate } from '../../common/bridge/bridgeTypes';
import {
  INVISIBLE_PATTERN,
  markdownToPlainText,
  replaceMarkdownImages,
  stripFencedCode,
  stripMarkdownForPreview,
  URL_LIKE_PATTERN,
} from './text/markdownPlainText';

interface MascotActivityReporter {
  /** Older turns have lower numbers. */
  order: number;
  turnId: string;
  /** Sends the turn's last report again. */
  refresh(): void;
}

/**
 * The turn that is currently reported for each conversation, by conversation id. The reporter of a chat turn updates
 * both maps.
 */
export const currentActivityTurns = new Map<string, string>();
export const activityReporters = new Map<string, MascotActivityReporter>();

let activityOrder = 0;

export function nextActivityOrder(): number {
  activityOrder += 1;
  return activityOrder;
}

export function sendMascotActivity(update: MascotActivityUpdate): void {
  // Failures are ignored, because the next report follows soon. Without a host there is no mascot.
  globalThis.window?.desktopBridge?.invoke('desktop-zibbo:update-activity', update).catch(() => {});
}

/** Reports every running turn, the oldest first, to a mascot window that has just appeared. */
export function refreshMascotActivity(): void {
  const reporters = [...activityReporters.values()].sort((a, b) => a.order - b.order);
  for (const reporter of reporters) reporter.refresh();
}

/** Check this before stopping a turn: a stop requested for an old turn must not stop the one after it. */
export function isCurrentMascotActivityTurn(conversationId: string, turnId: string): boolean {
  return currentActivityTurns.get(conversationId) === turnId;
}

/** Returns the beginning of a text, at most `max` code points. */
export function activityTitlePreview(text: string, max: number): string {
  const withoutNoise = replaceMarkdownImages(stripFencedCode(text), ' ')
    .replace(URL_LIKE_PATTERN, ' ')
    .replace(INVISIBLE_PATTERN, ' ');
  const title = markdownToPlainText(withoutNoise);
  const characters = [...title];
  if (characters.length <= max) return title;
  return `${characters
    .slice(0, max - 1)
    .join('')
    .trimEnd()}…`;
}

/** Returns the end of a text, at most `max` code points: the latest part of a streaming reply. */
export function activityDetailPreview(text: string, max: number): string {
  const detail = stripMarkdownForPreview(text);
  const characters = [...detail];
  if (characters.length <= max) return detail;
  return `…${characters
    .slice(characters.length - max + 1)
    .join('')
    .trimStart()}`;
}
