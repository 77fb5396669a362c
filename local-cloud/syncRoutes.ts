import { fieldsOf } from '../common/jsonObject';
import { giveTitleAfter } from './conversationTitle';
import { type AccountRoute, ApiFailure } from './http';
import { type PushedChange, pull, push } from './sync';

export const syncRoutes: Record<string, AccountRoute> = {
  'GET /v1/session/bootstrap': ({ account }) => ({ syncVersion: account.log.length }),
  'GET /v1/sync/status': ({ account }) => account.log.length,

  'POST /v1/sync/push': ({ account, body: { changes } }) => {
    if (!Array.isArray(changes)) throw new ApiFailure(400, 'INVALID_REQUEST', 'changes must be a list');
    const result = push(account, changes as PushedChange[]);
    for (const { table, data } of changes as PushedChange[]) {
      if (table === 'chat.messages') giveTitleAfter(account, fieldsOf(data));
    }
    return result;
  },

  'GET /v1/sync/pull': ({ account, url }) => {
    const since = Number(url.searchParams.get('since') ?? 0);
    const limit = Number(url.searchParams.get('limit') ?? 100);
    // A client that has read more of the log than there is was connected to older data: it has to load everything
    // again.
    if (since > account.log.length) return { items: [], has_more: false, resync_required: true };
    return pull(account, since, limit);
  },

  'GET /v1/settings': ({ account }) => ({
    settings: Object.fromEntries(account.settings.values().map((row) => [row.id, decode(row.value)])),
  }),
};

/** A single setting is sent as JSON text, but the list of all settings is decoded. */
function decode(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}
