import type { ServerProjectFileRow, ServerProjectRow } from '../foundation/api/projectsApi';
import { nowIso } from '../foundation/ids';
import type { Project, ProjectFile } from '../foundation/records/project';

export function projectFromRow(row: Partial<ServerProjectRow> & Pick<ServerProjectRow, 'id'>): Project {
  return {
    id: row.id,
    name: row.name ?? '',
    description: row.description ?? '',
    instructions: row.instructions ?? null,
    createdAt: row.created_at ?? nowIso(),
    updatedAt: row.updated_at ?? row.created_at ?? nowIso(),
    deletedAt: row.deleted_at ?? null,
  };
}

export function projectFileFromRow(row: ServerProjectFileRow): ProjectFile {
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
