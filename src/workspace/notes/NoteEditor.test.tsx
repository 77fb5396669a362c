import { afterEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useNotesStore } from '../../notes/notesStore';
import { NotesPage } from './NotesPage';

const initial = useNotesStore.getState();
afterEach(() => useNotesStore.setState(initial, true));

test.each([
  { typed: 'Plan', title: 'Plan' },
  { typed: 'taken', title: 'taken 2' },
  { typed: 'What is 1/2?', title: 'What is 1 2' },
  { typed: 'Aux', title: 'Aux 2' },
])('the title $typed is saved as $title when the page closes', async ({ typed, title }) => {
  const screen = await render(<NotesPage />);
  await expect.poll(() => useNotesStore.getState().hydrated).toBe(true);
  useNotesStore.getState().createNote('Taken');
  const id = useNotesStore.getState().createNote('');
  await screen.getByRole('textbox', { name: 'Note title' }).fill(typed);
  await screen.unmount();
  expect(useNotesStore.getState().notes.find((note) => note.id === id)?.title).toBe(title);
});

test("a title that isn't allowed stays in the field, with the reason below it", async () => {
  const screen = await render(<NotesPage />);
  await expect.poll(() => useNotesStore.getState().hydrated).toBe(true);
  useNotesStore.getState().createNote('');
  const field = screen.getByRole('textbox', { name: 'Note title' });
  await field.fill('What now?');
  (document.activeElement as HTMLElement).blur();
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/^Titles can't contain .*\?.* full stop/);
  await expect.element(field).toHaveValue('What now?');
});
