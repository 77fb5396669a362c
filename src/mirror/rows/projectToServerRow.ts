/*
 * Maps a project to the row that is uploaded for it; `deleted_at` is null unless the project is
 * deleted.
 */
import type { Project } from '../../foundation/records/project';

export function projectToServerRow(project: Project, userId: string) {
  return {
    id: project.id,
    user_id: userId,
    name: project.name,
    description: project.description,
    instructions: project.instructions,
    created_at: project.createdAt,
    deleted_at: project.deletedAt ?? null,
    updated_at: project.updatedAt,
  };
}
