/*
 * Runs the projects repository together with conversations and project files, to check how
 * projects are sorted, softly deleted, restored and finally removed.
 */
import { expect, test } from 'vitest';
import { openTestProfile } from './openTestProfile.testing';

test('projects are listed by their latest live conversation, or by their own age', () => {
  const { conversations, projects } = openTestProfile();
  for (const [id, created_at] of Object.entries({ old: '2021', quiet: '2023', quieter: '2023' })) {
    projects.create({ id, name: id, created_at });
  }
  conversations.create({ id: 'c', project_id: 'old', updated_at: '2024' });
  // The conversation of 2024 lifts 'old' above the projects of 2023. These two are equally old, so
  // the descending id puts 'quieter' before 'quiet'.
  expect(projects.list().map(({ id }) => id)).toEqual(['old', 'quieter', 'quiet']);
  conversations.softDelete('c');
  expect(projects.list().map(({ id }) => id)).toEqual(['quieter', 'quiet', 'old']);
});

test('a deleted project keeps its first deletion time until it is created again', () => {
  const { projectFiles, projects } = openTestProfile();
  projects.create({ id: 'p', name: 'Garden', created_at: '2021' });
  projectFiles.create({
    id: 'f',
    project_id: 'p',
    file_name: 'a',
    file_size: 1,
    mime_type: '',
    url: '',
    extracted_text: '🌹',
  });
  expect(projectFiles.listByProject('p')).toMatchObject([{ char_count: 2 }]);

  projects.softDelete('p', '2022');
  projects.softDelete('p', '2023');
  expect(projects.getById('p')).toBeNull();
  expect(projects.create({ id: 'p', name: 'Garden', deleted_at: '2022' })).toMatchObject({ deleted_at: '2022' });
  // Without `deleted_at` in the input the project is live again, but it keeps the creation time of
  // 2021.
  expect(projects.create({ id: 'p', name: 'Roses' })).toMatchObject({ created_at: '2021', deleted_at: null });

  // This removes the row itself, and its file has to go with it.
  projects.delete('p');
  expect(projectFiles.listByProject('p')).toEqual([]);
});
