import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useNotesStore } from '../../notes/notesStore';
import { NotesPage } from './NotesPage';

test('a title that is being typed stays when a key leads to another page', async () => {
  const screen = await render(<NotesPage />);
  await expect.poll(() => useNotesStore.getState().hydrated).toBe(true);
  useNotesStore.getState().createNote('');
  await screen.getByRole('textbox', { name: 'Note title' }).fill('Plan');
  await screen.unmount();
  expect(useNotesStore.getState().notes[0]?.title).toBe('Plan');
});
