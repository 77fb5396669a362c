import type { Database } from 'better-sqlite3';
import type { ProjectFileInput, ProjectFileRow } from '../../common/bridge/bridgeTypes';

export function createProjectFilesRepository(db: Database) {
  const selectByProject = db.prepare<[string], ProjectFileRow>(
    'SELECT * FROM project_files WHERE project_id = ? ORDER BY created_at DESC, id DESC',
  );
  const selectById = db.prepare<[string], ProjectFileRow>('SELECT * FROM project_files WHERE id = ?');
  const upsert = db.prepare(`
    INSERT INTO project_files (
      id, project_id, file_name, file_size, mime_type, url, extracted_text, char_count, created_at
    ) VALUES (
      @id, @project_id, @file_name, @file_size, @mime_type, @url, @extracted_text, @char_count, @created_at
    )
    ON CONFLICT (id) DO UPDATE SET
      project_id = excluded.project_id, file_name = excluded.file_name, file_size = excluded.file_size,
      mime_type = excluded.mime_type, url = excluded.url, extracted_text = excluded.extracted_text,
      char_count = excluded.char_count, created_at = excluded.created_at
  `);
  const deleteRow = db.prepare('DELETE FROM project_files WHERE id = ?');

  return {
    listByProject: (projectId: string) => selectByProject.all(projectId),

    create(input: ProjectFileInput) {
      const text = input.extracted_text ?? '';
      upsert.run({
        id: input.id,
        project_id: input.project_id,
        file_name: input.file_name,
        file_size: input.file_size,
        mime_type: input.mime_type,
        url: input.url,
        extracted_text: text,
        char_count: input.char_count ?? text.length,
        created_at: input.created_at ?? new Date().toISOString(),
      });
      return selectById.get(input.id) ?? null;
    },

    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}
