import { useChatStore } from '../chat/chatStore';
import { createDebounce } from '../foundation/async/createDebounce';
import { useNotebookStore } from './notebookStore';

const refresh = createDebounce(() => useNotebookStore.getState().hydrate(), { quietMs: 5_000, longestMs: 30_000 });
let stopWatching = () => {};

/** Loads the notebooks, and again when conversations arrive, which may have been started in one on another device. */
export const notebookService = {
  start(): Promise<void> {
    stopWatching = useChatStore.subscribe(({ conversations }, before) => {
      if (conversations.length > before.conversations.length) refresh.soon();
    });
    return useNotebookStore.getState().hydrate();
  },
  stop(): void {
    stopWatching();
    refresh.cancel();
  },
};
