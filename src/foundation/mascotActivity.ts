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

/** The turn that is currently reported for each conversation. The reporter of a chat turn keeps both maps. */
export const currentActivityTurns = new Map<string, string>();
export const activityReporters = new Map<string, MascotActivityReporter>();

let activityOrder = 0;

export function nextActivityOrder(): number {
  activityOrder += 1;
  return activityOrder;
}

export function sendMascotActivity(update: MascotActivityUpdate): void {
  // A page without a mascot to show has nothing to report, and a report that fails is followed by the next one.
  globalThis.window?.desktopBridge?.invoke('desktop-zibbo:update-activity', update).catch(() => {});
}

/** Tells a mascot window that has just been shown about every running turn, the oldest first. */
export function refreshMascotActivity(): void {
  const reporters = [...activityReporters.values()].sort((a, b) => a.order - b.order);
  for (const reporter of reporters) reporter.refresh();
}

/** A stop that was asked for an old turn must not stop the one that followed it. */
export function isCurrentMascotActivityTurn(conversationId: string, turnId: string): boolean {
  return currentActivityTurns.get(conversationId) === turnId;
}

/** The beginning of a text in at most `max` code points. */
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

/** The end of a text in at most `max` code points: what a streaming reply said last. */
export function activityDetailPreview(text: string, max: number): string {
  const detail = stripMarkdownForPreview(text);
  const characters = [...detail];
  if (characters.length <= max) return detail;
  return `…${characters
    .slice(characters.length - max + 1)
    .join('')
    .trimStart()}`;
}
