/*
 * Lists, adds and deletes the files of projects, and supplies their extracted text for prompts. An
 * upload is stored twice under one id: the content through `keepFile`, and a row with its details
 * and text in the account's records. Rows of all projects share these records, so lists filter by
 * project.
 */
import type { Account, Row } from './accounts';
import { deleteFile, fileOf, keepFile, linkTo } from './files';
import { type AccountCall, ApiFailure, textOf } from './http';

/** The longest text of a file that reaches a prompt. */
const CONTEXT_MAX_CHARS = 100_000;

export const projectFileRoutes = {
  'GET /v1/projects/:id/files': ({ account, params }: AccountCall) => ({ files: filesOf(account, params[0]) }),

  'GET /v1/projects/:id/files/context': ({ account, params }: AccountCall) => ({
    files: filesOf(account, params[0]).map(({ id, extracted_text }) => {
      const text = textOf(extracted_text);
      // A text of exactly 100,000 characters is whole; with one more it is cut and marked as
      // truncated.
      return { id, extracted_text: text.slice(0, CONTEXT_MAX_CHARS), truncated: text.length > CONTEXT_MAX_CHARS };
    }),
  }),

  'POST /v1/projects/:id/files': ({ account, form, params, request }: AccountCall) => {
    const file = fileOf(form);
    const text = form.fields.extracted_text ?? '';
    const mimeType = form.fields.mime_type || file.type;
    const id = keepFile(account, file.name, mimeType, file.content, { libraryOrigin: null });
    const row: Row = {
      id,
      project_id: textOf(params[0]),
      file_name: file.name,
      file_size: file.content.length,
      mime_type: mimeType,
      url: linkTo(id, request),
      extracted_text: text,
      char_count: [...text].length,
      created_at: new Date().toISOString(),
    };
    projectFiles(account).set(id, row);
    return row;
  },

  'DELETE /v1/projects/:id/files/:file': ({ account, params }: AccountCall) => {
    const id = textOf(params[1]);
    // The row decides whether the id is known, so `deleteFile` isn't reached for a file without a
    // row here.
    if (!projectFiles(account).delete(id)) throw new ApiFailure(404, 'NOT_FOUND', 'No such file');
    deleteFile(account, id);
  },
};

const projectFiles = (account: Account) => account.records<Row>('project_files');

/**
 * An unknown project gives an empty list, not an error.
 */
function filesOf(account: Account, projectId: string | undefined): Row[] {
  return projectFiles(account)
    .values()
    .filter((row) => row.project_id === projectId);
}
