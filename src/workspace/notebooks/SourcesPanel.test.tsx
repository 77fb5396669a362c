import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { filesApi, type LibraryFile } from '../../foundation/api/filesApi';
import { notebooksApi } from '../../foundation/api/notebooksApi';
import { useNotebookStore } from '../../library/notebookStore';
import { SourcesPanel } from './SourcesPanel';

const failure = { success: false, error: { code: 'OFFLINE', message: '' } } as const;
beforeEach(() => {
  for (const name of ['list', 'listSources', 'listConversations', 'uploadSource'] as const) {
    vi.spyOn(notebooksApi, name).mockResolvedValue(failure as never);
  }
  useNotebookStore.getState().openNotebook('first');
});

test('library files are added to the notebook they were chosen for, even if another one is open by then', async () => {
  const file = {
    id: 'f1',
    url: '/f1',
    file_name: 'a.txt',
    mime_type: 'text/plain',
    file_size: 1,
    created_at: '2026-03-01',
  };
  vi.spyOn(filesApi, 'list').mockResolvedValue({ success: true, data: { items: [file as LibraryFile] } } as never);
  const upload = vi.mocked(notebooksApi.uploadSource);
  let finishDownload = (_: Response) => {};
  vi.spyOn(window, 'fetch').mockReturnValue(
    new Promise((resolve) => {
      finishDownload = resolve;
    }),
  );

  const screen = await render(<SourcesPanel />);
  await screen.getByRole('button', { name: 'Upload files' }).click();
  await screen.getByRole('menuitem').last().click();
  await screen.getByRole('button', { name: 'a.txt' }).click();
  await screen.getByRole('button', { name: '(1)' }).click();
  useNotebookStore.getState().openNotebook('second');
  finishDownload(new Response('text'));
  await expect.poll(() => upload.mock.calls.map(([notebookId]) => notebookId)).toEqual(['first']);
});

test('pasted text stays in the dialog until the cloud has stored it', async () => {
  const screen = await render(<SourcesPanel />);
  await screen.getByRole('button', { name: 'Upload files' }).click();
  await screen.getByRole('menuitem', { name: 'Paste text' }).click();
  const field = screen.getByRole('textbox');
  await field.fill('Minutes of the meeting');
  const add = screen.getByRole('button', { name: 'Add' });
  await add.click();
  await expect.poll(() => vi.mocked(notebooksApi.uploadSource).mock.calls.length).toBe(1);
  await expect.element(add).not.toHaveAttribute('aria-busy');
  await expect.element(field).toHaveValue('Minutes of the meeting');

  vi.mocked(notebooksApi.uploadSource).mockResolvedValue({ success: true, data: {} } as never);
  await add.click();
  await expect.element(field).not.toBeInTheDocument();
});
