/*
 * Converts projects and their files between the records used in the app and their database rows.
 * Projects can also be written as a partial change, whereas files are only converted whole.
 * Whether a file's text was shortened isn't stored but worked out each time its row is read.
 */
import type {
  ProjectChanges,
  ProjectFileInput,
  ProjectFileRow,
  ProjectInput,
  ProjectRow,
} from '../../../common/bridge/bridgeTypes';
import { plainName } from '../../../common/plainName';
import type { Project, ProjectFile } from '../../foundation/records/project';
import { definedColumns } from './columns';

export function rowToProject(row: ProjectRow): Project {
  return {
    id: row.id,
    name: row.name,
    description: row.description,
    instructions: row.instructions,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    deletedAt: row.deleted_at,
  } satisfies Required<Project>;
}

export function projectToRow(project: Project): Required<ProjectInput> {
  return {
    id: project.id,
    name: project.name,
    description: project.description,
    instructions: project.instructions,
    created_at: project.createdAt,
    updated_at: project.updatedAt,
    deleted_at: project.deletedAt,
  };
}

export function projectUpdateToRow(changes: Partial<Project>): ProjectChanges {
  // Null and undefined differ for `deletedAt`: null clears the deletion time, while undefined
  // leaves it as it is.
  return definedColumns<ProjectChanges>({
    name: changes.name,
    description: changes.description,
    instructions: changes.instructions,
    updated_at: changes.updatedAt,
    deleted_at: changes.deletedAt,
  });
}

export function rowToProjectFile(row: ProjectFileRow): ProjectFile {
  // `char_count` is compared with the number of code points in the stored text, so an emoji made
  // of two UTF-16 units counts once. With a count of 5000 and 4000 stored characters,
  // `contextTruncated` is true. A missing text counts as 0 characters.
  return {
    id: row.id,
    projectId: row.project_id,
    fileName: plainName(row.file_name),
    fileSize: row.file_size,
    mimeType: row.mime_type,
    url: row.url,
    extractedText: row.extracted_text,
    charCount: row.char_count,
    contextTruncated: row.char_count > [...(row.extracted_text ?? '')].length,
    createdAt: row.created_at,
  } satisfies Required<ProjectFile>;
}

/**
 * `contextTruncated` is left out because it follows from the count and the text, which are both
 * stored.
 */
export function projectFileToRow(file: ProjectFile): Required<ProjectFileInput> {
  return {
    id: file.id,
    project_id: file.projectId,
    file_name: file.fileName,
    file_size: file.fileSize,
    mime_type: file.mimeType,
    url: file.url,
    extracted_text: file.extractedText,
    char_count: file.charCount,
    created_at: file.createdAt,
  };
}
