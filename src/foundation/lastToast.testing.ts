import { type Toast, useToastStore } from './toastStore';

let toast: Toast | null = null;
useToastStore.subscribe((state) => {
  toast = state.toast ?? toast;
});

/** Returns the latest toast, even if it has closed. On a busy machine it may close before a test looks for it. */
export const lastToast = () => toast;
