/*
 * Reads and writes the `projects` table of one database. Inputs pass through `toRow`, which fills
 * in missing fields, and a single upsert both creates and overwrites. A soft deletion only sets
 * `deleted_at`, which hides the row from `list` and `getById`, while `delete` removes it.
 */
import type { Database } from 'better-sqlite3';
import type { ProjectChanges, ProjectInput, ProjectRow } from '../../common/bridge/bridgeTypes';
import { pickChanges, updateRow, upsertSql } from './rowChanges';

/**
 * Works before the definition of `toRow` because function declarations are hoisted. A field added
 * there is selected and written too.
 */
const COLUMNS = Object.keys(toRow({ id: '', name: '' }));
const SELECT_PROJECTS = `SELECT ${COLUMNS.join(', ')} FROM projects AS p`;

/**
 * `satisfies` makes the compiler reject a missing or surplus key, so a new field of
 * `ProjectChanges` can't be forgotten.
 */
const CHANGEABLE_COLUMNS = Object.keys({
  name: true,
  description: true,
  instructions: true,
  deleted_at: true,
} satisfies Record<keyof Omit<ProjectChanges, 'updated_at'>, true>);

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
  // A project that is already stored keeps its `created_at`.
  const upsert = db.prepare(upsertSql('projects', COLUMNS, ['created_at']));
  // The last condition lets a repeated deletion change nothing, so the first deletion time stays.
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

    /** Overwrites a project with the same id. This restores a deleted one, unless the input is deleted too. */
    create(input: ProjectInput) {
      upsert.run(toRow(input));
      // `getById` would return null for an input that is itself deleted.
      return selectById.get(input.id) ?? null;
    },

    update(id: string, changes: ProjectChanges) {
      const columns = pickChanges(changes, CHANGEABLE_COLUMNS);
      // Without a column to change, `updated_at` stays as it is too.
      if (Object.keys(columns).length > 0) {
        updateRow(db, 'projects', id, { ...columns, updated_at: changes.updated_at ?? new Date().toISOString() });
      }
      // Gives null if these changes have just set `deleted_at`.
      return getById(id);
    },

    softDelete(id: string, deletedAt?: string | null, updatedAt?: string | null): void {
      const time = deletedAt ?? new Date().toISOString();
      markDeleted.run(time, updatedAt ?? time, id);
    },

    /** Also deletes the project's files. */
    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}

/**
 * An input with only `created_at` '2021' also gets `updated_at` '2021', and one without times gets
 * the same `now` for both.
 */
function toRow(input: ProjectInput): ProjectRow {
  const now = new Date().toISOString();
  return {
    id: input.id,
    name: input.name,
    description: input.description ?? '',
    instructions: input.instructions ?? null,
    created_at: input.created_at ?? now,
    updated_at: input.updated_at ?? input.created_at ?? now,
    deleted_at: input.deleted_at ?? null,
  };
}
