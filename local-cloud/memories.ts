/*
 * Lists, stores and deletes the memories of an account, and logs each one that is stored or
 * deleted with `logChange`.
 */
import { randomUUID } from 'node:crypto';
import type { Row } from './accounts';
import { type AccountRoute, ApiFailure, textOf } from './http';
import { logChange } from './sync';

export const memoryRoutes: Record<string, AccountRoute> = {
  'GET /v1/memories': ({ account }) => ({
    memories: account.memories.values().filter((row) => !row.deleted_at),
  }),

  'POST /v1/memories': ({ account, body }) => {
    const now = new Date().toISOString();
    // The order matters: values of the body replace the defaults before it, while `id` and
    // `user_id` come last, so a body can't assign the row to another account. A known id replaces
    // the stored row.
    const row: Row = {
      importance: 1,
      conversation_id: null,
      scope: body.conversation_id ? 'conversation' : 'global',
      created_at: now,
      updated_at: now,
      deleted_at: null,
      ...body,
      id: textOf(body.id) || randomUUID(),
      user_id: account.id,
    };
    account.memories.set(row.id, row);
    logChange(account, 'memories', row.id);
    return row;
  },

  'DELETE /v1/memories/:id': ({ account, params }) => {
    const [id = ''] = params;
    if (!account.memories.delete(id)) throw new ApiFailure(404, 'NOT_FOUND', 'No such memory');
    logChange(account, 'memories', id);
  },
};
