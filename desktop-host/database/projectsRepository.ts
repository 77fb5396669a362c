import type { Database } from 'better-sqlite3';
import type { ProjectChanges, ProjectInput, ProjectRow } from '../../common/bridge/bridgeTypes';
import { pickChanges, updateRow } from './rowChanges';

const SELECT_PROJECTS =
  'SELECT id, name, description, instructions, created_at, updated_at, deleted_at FROM projects AS p';

export type ProjectsRepository = ReturnType<typeof createProjectsRepository>;

export function createProjectsRepository(db: Database) {
  // A project is as recent as its latest conversation.
  const selectLive = db.prepare<[], ProjectRow>(`
    ${SELECT_PROJECTS} WHERE deleted_at IS NULL
    ORDER BY coalesce(
      (SELECT max(c.updated_at) FROM conversations c WHERE c.project_id = p.id AND c.deleted_at IS NULL),
      created_at
    ) DESC, id DESC
  `);
  const selectById = db.prepare<[string], ProjectRow>(`${SELECT_PROJECTS} WHERE id = ?`);
  const upsert = db.prepare(`
    INSERT INTO projects (id, name, description, instructions, created_at, updated_at, deleted_at)
    VALUES (@id, @name, @description, @instructions, @created_at, @updated_at, @deleted_at)
    ON CONFLICT (id) DO UPDATE SET
      name = excluded.name, description = excluded.description, instructions = excluded.instructions,
      updated_at = excluded.updated_at, deleted_at = excluded.deleted_at
  `);
  const markDeleted = db.prepare(
    'UPDATE projects SET deleted_at = ?, updated_at = ? WHERE id = ? AND deleted_at IS NULL',
  );
  const deleteRow = db.prepare('DELETE FROM projects WHERE id = ?');

  function getById(id: string): ProjectRow | null {
    const project = selectById.get(id);
    return project && project.deleted_at === null ? project : null;
  }

  return {
    getById,
    list: () => selectLive.all(),

    /** Overwrites a project of that id, and so revives a deleted one unless the input is deleted too. */
    create(input: ProjectInput) {
      const now = new Date().toISOString();
      upsert.run({
        id: input.id,
        name: input.name,
        description: input.description ?? '',
        instructions: input.instructions ?? null,
        created_at: input.created_at ?? now,
        updated_at: input.updated_at ?? input.created_at ?? now,
        deleted_at: input.deleted_at ?? null,
      });
      return selectById.get(input.id) ?? null;
    },

    update(id: string, changes: ProjectChanges) {
      const columns = pickChanges(changes, ['name', 'description', 'instructions', 'deleted_at']);
      if (Object.keys(columns).length > 0) {
        updateRow(db, 'projects', id, { ...columns, updated_at: changes.updated_at ?? new Date().toISOString() });
      }
      return getById(id);
    },

    softDelete(id: string, deletedAt?: string | null, updatedAt?: string | null): void {
      const time = deletedAt ?? new Date().toISOString();
      markDeleted.run(time, updatedAt ?? time, id);
    },

    /** Takes the project's files with it. */
    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}
