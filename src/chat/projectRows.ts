/*
 * Converts project and file rows from the server to the app's records, filling gaps so that
 * callers get complete objects.
 */
import { textOrNull } from '../../common/jsonObject';
import type { ServerProjectFileRow, ServerProjectRow } from '../foundation/api/projectsApi';
import { nowIso } from '../foundation/ids';
import type { Project, ProjectFile } from '../foundation/records/project';

/** Replaces missing fields with default values. */
export function projectFromRow(row: { id: string } & { [Field in keyof ServerProjectRow]?: unknown }): Project {
  // Computed first because `updatedAt` falls back to it: without either date, both get the same
  // time.
  const createdAt = textOrNull(row.created_at) ?? nowIso();
  return {
    id: row.id,
    name: textOrNull(row.name) ?? '',
    description: textOrNull(row.description) ?? '',
    instructions: textOrNull(row.instructions),
    createdAt,
    updatedAt: textOrNull(row.updated_at) ?? createdAt,
    deletedAt: textOrNull(row.deleted_at),
  };
}

export function projectFileFromRow(row: ServerProjectFileRow): ProjectFile {
  // Null text becomes empty. Its length is used only if `char_count` is missing, so a stored 0
  // stays 0.
  const extractedText = row.extracted_text ?? '';
  return {
    id: row.id,
    projectId: row.project_id,
    fileName: row.file_name,
    fileSize: row.file_size,
    mimeType: row.mime_type,
    url: row.url,
    extractedText,
    charCount: row.char_count ?? extractedText.length,
    contextTruncated: false,
    createdAt: row.created_at,
  };
}
