import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useNotesStore } from '../../notes/notesStore';
import { NotesPage } from './NotesPage';

const initial = useNotesStore.getState();
afterEach(() => useNotesStore.setState(initial, true));

test('in a narrow window, the folders are behind a button', async () => {
  await page.viewport(600, 500);
  await render(<NotesPage />);
  useNotesStore.getState().createFolder('Recipes', null);
  await page.getByRole('button', { name: 'Folders' }).click();
  await page.getByRole('button', { name: 'More folder actions: Recipes' }).click();
  await page.getByRole('menuitem', { name: 'Delete folder' }).click();
  await page.getByRole('dialog', { name: 'Delete Recipes?' }).getByRole('button', { name: 'Delete' }).click();
  await expect.element(page.getByText('Recipes')).not.toBeInTheDocument();

  await page.getByRole('button', { name: 'Folders' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Recently deleted' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('heading', { name: 'Recently deleted' })).toBeVisible();

  await page.viewport(1200, 500);
  await expect.element(page.getByRole('button', { name: 'Folders' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('complementary', { name: 'Folders' })).toBeVisible();
});
