import { randomUUID } from 'node:crypto';
import { type Account, isPersonName, type Row } from './accounts';
import { ensureConversation } from './chat';
import { communityRoutes } from './community/routes';
import { connectorPages, connectorRoutes } from './connectors';
import { attachmentsOf, fileOf, fileRoutes, keepFile } from './files';
import { type AccountRoute, ApiFailure, type PublicRoute, textOf } from './http';
import { messagingRoutes } from './messaging/routes';
import { listModels } from './models';
import { notebookRoutes } from './notebooks';
import { page } from './pages';
import { paintPicture } from './pictures';
import { projectFileRoutes } from './projectFiles';
import { sharedPages, shareRoutes } from './shares';
import {
  changeConversation,
  conversationRow,
  cutToFiles,
  latestConversations,
  logChange,
  MERGED_FIELDS,
  messageIdsOf,
  messageRow,
  type PushedChange,
  pull,
  push,
} from './sync';

/** Attachments in messages and groups of agents are not offered. */
const ACCOUNT_FEATURES = {
  messages: { enabled: true, groups_enabled: true, agents_enabled: true, agent_execution_enabled: true },
};

/** Every request of a signed-in account, but for the event stream. Each answers the `data` of its reply. */
export const accountRoutes: Record<string, AccountRoute> = {
  'GET /v1/auth/me': ({ account }) => profileReply(account),

  'PATCH /v1/auth/me': ({ account, body }) => {
    for (const field of ['display_name', 'preferred_name'] as const) {
      const name = body[field];
      if (typeof name !== 'string') continue;
      if (!isPersonName(name)) throw new ApiFailure(400, 'INVALID_REQUEST', 'This name is too long');
      account.profile[field] = name;
    }
    return profileReply(account);
  },

  'POST /v1/auth/me/avatar': ({ account, form }) => {
    const { type, content } = fileOf(form);
    account.profile.avatar_url = `data:${type};base64,${content.toString('base64')}`;
    return profileReply(account);
  },

  'DELETE /v1/auth/me/avatar': ({ account }) => {
    account.profile.avatar_url = null;
    return profileReply(account);
  },

  'GET /v1/session/bootstrap': ({ account }) => ({ syncVersion: account.log.length }),
  'GET /v1/sync/status': ({ account }) => account.log.length,

  'POST /v1/sync/push': ({ account, body: { changes } }) => {
    if (!Array.isArray(changes)) throw new ApiFailure(400, 'INVALID_REQUEST', 'changes must be a list');
    return push(account, changes as PushedChange[]);
  },

  'GET /v1/sync/pull': ({ account, url }) => {
    const since = Number(url.searchParams.get('since') ?? 0);
    const limit = Number(url.searchParams.get('limit') ?? 100);
    // A client that knows more than we do met an older store: it must read everything again.
    if (since > account.log.length) return { items: [], has_more: false, resync_required: true };
    return pull(account, since, limit);
  },

  'GET /v1/settings': ({ account }) => ({
    settings: Object.fromEntries(account.settings.values().map((row) => [row.id, decode(row.value)])),
  }),

  'GET /v1/projects': ({ account, url }) => {
    const wantsDeleted = url.searchParams.get('filter') === 'deleted';
    return { projects: account.projects.values().filter((row) => Boolean(row.deleted_at) === wantsDeleted) };
  },

  'POST /v1/projects': ({ account, body }) => {
    const { id, name, description = '' } = body;
    const now = new Date().toISOString();
    const times = { created_at: now, updated_at: now, deleted_at: null };
    const row: Row = {
      id: textOf(id) || randomUUID(),
      user_id: account.id,
      name,
      description,
      instructions: null,
      ...times,
    };
    account.projects.set(row.id, row);
    logChange(account, 'projects', row.id);
    return row;
  },

  ...projectFileRoutes,
  ...fileRoutes,
  ...notebookRoutes,
  ...shareRoutes,
  ...connectorRoutes,
  ...messagingRoutes,
  ...communityRoutes,

  'GET /v1/conversations': ({ account, url }) => {
    const filter = url.searchParams.get('filter');
    const wanted = (url.searchParams.get('q') ?? '').toLowerCase();
    const rows = latestConversations(account)
      .filter((row) => Boolean(row.deleted_at) === (filter === 'deleted'))
      .filter((row) => filter !== 'starred' || row.starred)
      .filter((row) => textOf(row.title).toLowerCase().includes(wanted));
    const { items, ...rest } = page(rows, url);
    return { items: items.map(({ id }) => conversationRow(account, id)), ...rest };
  },

  'POST /v1/conversations': ({ account, body }) => ensureConversation(account, body),

  'GET /v1/conversations/:id': ({ account, params }) => knownConversation(account, params[0]),

  'PATCH /v1/conversations/:id': ({ account, body, params }) => {
    const { id } = knownConversation(account, params[0]);
    const changes = Object.fromEntries(Object.entries(body).filter(([field]) => MERGED_FIELDS.includes(field)));
    changeConversation(account, account.conversations.get(id) as Row, changes);
    if ('title' in changes) account.untitled.delete(id);
    return conversationRow(account, id);
  },

  'DELETE /v1/conversations/:id': ({ account, params }) => {
    const { id } = knownConversation(account, params[0]);
    changeConversation(account, account.conversations.get(id) as Row, { deleted_at: new Date().toISOString() });
  },

  'GET /v1/conversations/:id/messages': ({ account, params, url }) => {
    const row = knownConversation(account, params[0]);
    const rows = messageIdsOf(account, row.id);
    if (url.searchParams.get('dir') === 'desc') rows.reverse();
    const { items, ...rest } = page(rows, url, (shown) => cutToFiles(account, shown));
    return { items: items.map(({ id }) => messageRow(account, account.messages.get(id) as Row)), ...rest };
  },

  'GET /v1/models': () => ({ models: listModels() }),

  'GET /v1/memories': ({ account }) => ({
    memories: account.memories.values().filter((row) => !row.deleted_at),
  }),

  'POST /v1/memories': ({ account, body }) => {
    const now = new Date().toISOString();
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

  'POST /v1/audio/transcriptions': () => {
    throw new ApiFailure(503, 'TRANSCRIPTION_NOT_CONFIGURED', 'The local cloud cannot listen');
  },

  'POST /v1/images/generations': ({ account, body }) => {
    const prompt = textOf(body.prompt);
    const [width = 768, height = 768] = textOf(body.size)
      .split('x')
      .map(Number)
      .filter((side) => side > 0 && side <= 2048);
    const picture = paintPicture(prompt, width, height);
    const messageId = textOf(body.message_id);
    const more = { libraryOrigin: 'generated', width, height } as const;
    account.attachments.set(messageId, [keepFile(account, 'picture.png', 'image/png', picture, more)]);
    const conversation = account.conversations.get(textOf(body.conversation_id));
    if (conversation && body.generate_title === true) {
      const title = `Picture: ${textOf(body.title_prompt) || prompt}`.slice(0, 80);
      changeConversation(account, conversation, { title });
      account.untitled.delete(conversation.id);
    }
    return { attachments: attachmentsOf(account, messageId) };
  },
};

/** What the system's browser opens, without a sign-in. */
export const publicRoutes: Record<string, PublicRoute> = { ...sharedPages, ...connectorPages };

function profileReply(account: Account) {
  return { user: { id: account.id, email: account.email, ...account.profile }, features: ACCOUNT_FEATURES };
}

function knownConversation(account: Account, id: string | undefined): Row {
  const row = id && conversationRow(account, id);
  if (!row) throw new ApiFailure(404, 'NOT_FOUND', 'No such conversation');
  return row;
}

/** A setting travels as JSON text; a whole set of them, decoded. */
function decode(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}
