import { focusMessageField } from '../kit/useWritingFocus';

export const REVEAL_CHAT_EVENT = 'quorvanel:reveal-chat';

/**
 * Closes what covers the chat, such as the settings, and focuses the message field. Call this before showing a
 * conversation that was requested outside the main window, such as by a click on a notification.
 */
export function revealChat(): void {
  window.dispatchEvent(new Event(REVEAL_CHAT_EVENT));
  focusMessageField();
}
