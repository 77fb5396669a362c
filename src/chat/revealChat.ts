export const REVEAL_CHAT_EVENT = 'quorvanel:reveal-chat';

/** For a conversation that is asked for from outside of the main window: nothing there may go on covering it. */
export function revealChat(): void {
  window.dispatchEvent(new Event(REVEAL_CHAT_EVENT));
}
