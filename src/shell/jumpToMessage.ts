import { highlightQuotedText } from './highlightQuotedText';

const FLASH_CLASS = 'message-jump-flash';
const FLASH_MS = 1_700;
const DEFAULT_SCROLL_MARGIN = '16px';

/** A `scrollMarginTop` that leaves the header of the conversation free. */
export const BELOW_HEADER = 'calc(var(--qv-web-header-h, 0px) + 28px)';

export interface JumpOptions {
  /** A passage of the message to mark, when it stands there exactly once. */
  highlightText?: string;
  /** A CSS length to keep free above the message, such as the header's height. */
  scrollMarginTop?: string;
}

/** Brings a message of the open conversation into view; false when it is not on the page. */
export function jumpToMessage(
  messageId: string,
  { highlightText, scrollMarginTop = DEFAULT_SCROLL_MARGIN }: JumpOptions = {},
): boolean {
  const message = document.querySelector<HTMLElement>(`[data-message-id="${CSS.escape(messageId)}"]`);
  if (!message) return false;

  const highlight = highlightText ? highlightQuotedText(message, highlightText) : null;
  const target = highlight ?? message;
  target.style.scrollMarginTop = scrollMarginTop;
  target.scrollIntoView({
    behavior: matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth',
    block: highlight ? 'center' : 'start',
  });

  message.classList.remove(FLASH_CLASS);
  if (!highlight) flash(message);
  return true;
}

function flash(message: HTMLElement): void {
  // The animation starts again only after a layout without the class.
  void message.offsetWidth;
  message.classList.add(FLASH_CLASS);
  setTimeout(() => message.classList.remove(FLASH_CLASS), FLASH_MS);
}
