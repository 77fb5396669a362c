/*
 * Stores and reads the files of projects in the `project_files` table, with statements prepared
 * once per repository. `toRow` fills in the optional fields, and its keys also name the columns of
 * the upsert, so the values and the SQL can't drift apart.
 */
import type { Database } from 'better-sqlite3';
import type { ProjectFileInput, ProjectFileRow } from '../../common/bridge/bridgeTypes';
import { upsertSql } from './rowChanges';

export function createProjectFilesRepository(db: Database) {
  const selectByProject = db.prepare<[string], ProjectFileRow>(
    'SELECT * FROM project_files WHERE project_id = ? ORDER BY created_at DESC, id DESC',
  );
  const selectById = db.prepare<[string], ProjectFileRow>('SELECT * FROM project_files WHERE id = ?');
  // Only the keys of this sample row are used.
  const columns = Object.keys(toRow({ id: '', project_id: '', file_name: '', file_size: 0, mime_type: '', url: '' }));
  const upsert = db.prepare(upsertSql('project_files', columns));
  const deleteRow = db.prepare('DELETE FROM project_files WHERE id = ?');

  return {
    listByProject: (projectId: string) => selectByProject.all(projectId),

    create(input: ProjectFileInput) {
      upsert.run(toRow(input));
      return selectById.get(input.id) ?? null;
    },

    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}

function toRow(input: ProjectFileInput): ProjectFileRow {
  // Without a given count, `char_count` is the length in UTF-16 code units, so an emoji such as
  // '🌹' counts as 2.
  const text = input.extracted_text ?? '';
  return {
    id: input.id,
    project_id: input.project_id,
    file_name: input.file_name,
    file_size: input.file_size,
    mime_type: input.mime_type,
    url: input.url,
    extracted_text: text,
    char_count: input.char_count ?? text.length,
    created_at: input.created_at ?? new Date().toISOString(),
  };
}
