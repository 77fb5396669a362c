import { create } from 'zustand';

const TOAST_DURATION_MS = 2_000;
const TOAST_ACTION_DURATION_MS = 5_000;
/** Whole sentences take longer to notice and read than the durations above. */
const READING_MS_PER_LETTER = 80;
/** Each takes about as long to read as three letters. */
const EAST_ASIAN_CHARACTERS = /[\p{Script=Han}\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}]/gu;

export type ToastVariant = 'success' | 'info' | 'error';

export interface ToastAction {
  label: string;
  onClick(): void;
}

export interface Toast {
  id: number;
  message: string;
  variant: ToastVariant;
  action?: ToastAction;
}

interface ToastOptions {
  action?: ToastAction;
  durationMs?: number;
}

interface ToastState {
  toast: Toast | null;
  /** Replaces the toast on screen. */
  show(message: string, variant?: ToastVariant, options?: ToastOptions): void;
  dismiss(): void;
  /** Keeps the toast open until `release`, while the user is about to press its action. */
  hold(): void;
  release(): void;
}

export const useToastStore = create<ToastState>()((set) => {
  let lastId = 0;
  let clearTimer: ReturnType<typeof setTimeout> | undefined;

  function dismiss() {
    clearTimeout(clearTimer);
    set({ toast: null });
  }

  return {
    toast: null,
    show(message, variant = 'success', { action, durationMs } = {}) {
      clearTimeout(clearTimer);
      lastId += 1;
      set({ toast: { id: lastId, message, variant, action } });
      const shortestMs = action ? TOAST_ACTION_DURATION_MS : TOAST_DURATION_MS;
      clearTimer = setTimeout(dismiss, durationMs ?? Math.max(shortestMs, readingMs(message)));
    },
    dismiss,
    hold: () => clearTimeout(clearTimer),
    release() {
      clearTimeout(clearTimer);
      clearTimer = setTimeout(dismiss, TOAST_DURATION_MS);
    },
  };
});

export function showToast(message: string, variant?: ToastVariant, options?: ToastOptions): void {
  useToastStore.getState().show(message, variant, options);
}

function readingMs(message: string): number {
  return message.replace(EAST_ASIAN_CHARACTERS, 'abc').length * READING_MS_PER_LETTER;
}
