import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { filesApi, type LibraryFile } from '../../foundation/api/filesApi';
import { notebooksApi } from '../../foundation/api/notebooksApi';
import { useNotebookStore } from '../../library/notebookStore';
import { SourcesPanel } from './SourcesPanel';

test('files of the library reach the notebook for which they were chosen, also when another is open by then', async () => {
  const failure = { success: false, error: { code: 'OFFLINE', message: '' } } as const;
  const file = {
    id: 'f1',
    url: '/f1',
    file_name: 'a.txt',
    mime_type: 'text/plain',
    file_size: 1,
    created_at: '2026-03-01',
  };
  vi.spyOn(filesApi, 'list').mockResolvedValue({ success: true, data: { items: [file as LibraryFile] } } as never);
  for (const name of ['list', 'listSources', 'listConversations'] as const) {
    vi.spyOn(notebooksApi, name).mockResolvedValue(failure as never);
  }
  const upload = vi.spyOn(notebooksApi, 'uploadSource').mockResolvedValue(failure as never);
  let finishDownload = (_: Response) => {};
  vi.spyOn(window, 'fetch').mockReturnValue(
    new Promise((resolve) => {
      finishDownload = resolve;
    }),
  );

  useNotebookStore.getState().openNotebook('first');
  const screen = await render(<SourcesPanel />);
  await screen.getByRole('button', { name: 'Upload files' }).click();
  await screen.getByRole('menuitem').last().click();
  await screen.getByRole('button', { name: 'a.txt' }).click();
  await screen.getByRole('button', { name: '(1)' }).click();
  useNotebookStore.getState().openNotebook('second');
  finishDownload(new Response('text'));
  await expect.poll(() => upload.mock.calls.map(([notebookId]) => notebookId)).toEqual(['first']);
});
