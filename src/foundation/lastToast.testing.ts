import { type Toast, useToastStore } from './toastStore';

let toast: Toast | null = null;
useToastStore.subscribe((state) => {
  toast = state.toast ?? toast;
});

/** What the user was told last. On a busy machine, the toast itself is gone before a test has looked. */
export const lastToast = () => toast;
