import { useChatStore } from '../chat/chatStore';
import { highlightQuotedText } from './highlightQuotedText';

const FLASH_CLASS = 'message-jump-flash';
const FLASH_MS = 1_700;
const DEFAULT_SCROLL_MARGIN = '16px';
/** From here on a glide would take longer than it helps. */
const FAR_SCREENS = 3;
const SETTLING_PICTURES = 12;

/** A `scrollMarginTop` that leaves the header of the conversation free. */
export const BELOW_HEADER = 'calc(var(--qv-web-header-h, 0px) + 28px)';

interface JumpOptions {
  /** A passage of the message to mark, when it stands there exactly once. */
  highlightText?: string;
  /** A CSS length to keep free above the message, such as the header's height. */
  scrollMarginTop?: string;
}

const wantedListeners = new Set<(messageId: string) => void>();

/** Calls the listener, which draws the message at once, when somebody wants to see one that is not on the page. */
export function onMessageWanted(listener: (messageId: string) => void): () => void {
  wantedListeners.add(listener);
  return () => wantedListeners.delete(listener);
}

/** Brings a message of the open conversation into view; false when it has no such message. */
export function jumpToMessage(
  messageId: string,
  { highlightText, scrollMarginTop = DEFAULT_SCROLL_MARGIN }: JumpOptions = {},
): boolean {
  const find = () => document.querySelector<HTMLElement>(`[data-message-id="${CSS.escape(messageId)}"]`);
  if (!find()) for (const draw of wantedListeners) draw(messageId);
  const message = find();
  if (!message) return false;

  const highlight = highlightText ? highlightQuotedText(message, highlightText) : null;
  const target = highlight ?? message;
  target.style.scrollMarginTop = scrollMarginTop;
  const block = highlight ? 'center' : 'start';
  const isFar = Math.abs(target.getBoundingClientRect().top) > FAR_SCREENS * window.innerHeight;
  if (isFar) {
    holdInView(target, block);
  } else {
    target.scrollIntoView({ behavior: conversationScrollBehavior(), block });
  }

  message.classList.remove(FLASH_CLASS);
  if (!highlight) flash(message);
  return true;
}

/**
 * What is far away has only a guessed height. The true ones push the message away again while they are drawn, block by
 * block, once it is near.
 */
function holdInView(target: Element, block: 'center' | 'start', pictures = SETTLING_PICTURES): void {
  target.scrollIntoView({ behavior: 'instant', block });
  if (pictures > 0) requestAnimationFrame(() => holdInView(target, block, pictures - 1));
}

/** A reply that grows takes whoever glides away from its end back there; a jump gets away. */
export function conversationScrollBehavior(): 'instant' | 'smooth' {
  const { selectedConversationId, isConversationStreaming } = useChatStore.getState();
  const prefersReducedMotion = matchMedia('(prefers-reduced-motion: reduce)').matches;
  return prefersReducedMotion || isConversationStreaming(selectedConversationId) ? 'instant' : 'smooth';
}

function flash(message: HTMLElement): void {
  // The animation starts again only after a layout without the class.
  void message.offsetWidth;
  message.classList.add(FLASH_CLASS);
  setTimeout(() => message.classList.remove(FLASH_CLASS), FLASH_MS);
}
