import { isModalOpen } from './useModalFocus';

/** Whether the keyboard is nowhere in particular, and nothing modal waits for it. */
export function isFocusFree(): boolean {
  return Boolean(document.activeElement?.matches('body, main')) && !isModalOpen();
}

/**
 * Calls back when a control of the main column went away or was switched off while it had the focus, often by its own
 * press, and nobody has taken its place.
 */
export function watchLostFocus(onLost: () => void, signal: AbortSignal): void {
  function onFocusOut({ target, relatedTarget }: FocusEvent) {
    const control = target as HTMLElement;
    if (relatedTarget || !control.closest?.('main')) return;
    // Only a frame later is it sure what became of it.
    requestAnimationFrame(() => {
      const isGone = !control.isConnected || control.matches(':disabled');
      if (isGone && isFocusFree() && !signal.aborted) onLost();
    });
  }
  window.addEventListener('focusout', onFocusOut, { signal });
}
