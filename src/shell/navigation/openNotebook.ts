import type { useNotebookStore } from '../../library/notebookStore';

// The notebooks come with their page, so that the window opens without them. Before that, none is open.
let notebooks: typeof useNotebookStore | null = null;

async function loadNotebooks(): Promise<typeof useNotebookStore> {
  notebooks = (await import('../../library/notebookStore')).useNotebookStore;
  return notebooks;
}

/** For an address that names one before their page was shown. */
export async function bringNotebooks(): Promise<void> {
  await (await loadNotebooks()).getState().hydrate();
}

/** To be called while their page is shown. */
export function watchNotebooks(onChange: () => void): () => void {
  let stop: (() => void) | null = null;
  let isStopped = false;
  async function watch() {
    const store = await loadNotebooks();
    if (!isStopped) stop = store.subscribe(onChange);
  }
  // The page itself says when it can't be loaded.
  watch().catch(() => {});
  return () => {
    isStopped = true;
    stop?.();
  };
}

/** Null while the page shows all of them. */
export function openNotebookId(): string | null {
  return notebooks?.getState().activeNotebookId ?? null;
}

export function hasNotebook(id: string): boolean {
  return notebooks?.getState().notebooks.some((notebook) => notebook.id === id) ?? false;
}

export function openNotebook(id: string | null): void {
  if (openNotebookId() !== id) notebooks?.getState().openNotebook(id);
}
