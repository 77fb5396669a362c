import { expect, test, vi } from 'vitest';
import { type Notebook, notebooksApi } from '../foundation/api/notebooksApi';
import { useNotebookStore } from './notebookStore';

test('a list of notebooks that was requested before a change does not undo the change', async () => {
  let inCloud = ['Bread', 'Cheese'].map((title) => ({ id: title, title }) as Notebook);
  const listOf = (items: Notebook[]) => ({ success: true, data: { items, has_more: false } }) as never;
  const list = vi.spyOn(notebooksApi, 'list').mockImplementation(async () => listOf(inCloud));
  vi.spyOn(notebooksApi, 'remove').mockImplementation(async (id) => {
    inCloud = inCloud.filter((it) => it.id !== id);
    return { success: true } as never;
  });
  vi.spyOn(notebooksApi, 'create').mockImplementation(async ({ title }) => {
    const data = { id: title, title } as Notebook;
    inCloud = [data, ...inCloud];
    return { success: true, data };
  });
  vi.spyOn(notebooksApi, 'update').mockImplementation(async (id, changes) => {
    inCloud = inCloud.map((it) => (it.id === id ? { ...it, ...changes } : it));
    return { success: true } as never;
  });
  const { hydrate, createNotebook, deleteNotebook, renameNotebook } = useNotebookStore.getState();
  await hydrate();

  let answer = () => {};
  const earlier = listOf(inCloud);
  list.mockImplementationOnce(() => new Promise((resolve) => (answer = () => resolve(earlier))));
  const refreshed = hydrate();
  const changed = Promise.all([
    createNotebook({ title: 'Soup' }),
    deleteNotebook('Bread'),
    renameNotebook('Cheese', 'Gouda'),
  ]);
  answer();
  await Promise.all([refreshed, changed]);
  await expect.poll(() => useNotebookStore.getState().notebooks.map(({ title }) => title)).toEqual(['Soup', 'Gouda']);
});
