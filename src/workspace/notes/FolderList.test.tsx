import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useNotesStore } from '../../notes/notesStore';
import { FolderList } from './FolderList';

test('a new folder is created once, when its name field loses the focus or the page closes', async () => {
  const customFolders = () => useNotesStore.getState().folders.filter(({ kind }) => kind === 'custom');
  const screen = await render(<FolderList />);
  const nameNew = async (name: string) => {
    await screen.getByRole('button', { name: 'New folder' }).click();
    await screen.getByRole('textbox', { name: 'Folder name' }).fill(name);
  };
  await nameNew('Garden');
  (document.activeElement as HTMLElement).blur();
  await nameNew('Kitchen');
  await screen.unmount();
  expect(customFolders().map(({ name }) => name)).toEqual(['Garden', 'Kitchen']);
});
