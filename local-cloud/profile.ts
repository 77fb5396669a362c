import { type Account, isPersonName } from './accounts';
import { fileOf } from './files';
import { type AccountRoute, ApiFailure } from './http';

/** Without media in messages, and without Agents in Groups: the local cloud doesn't offer them. */
const ACCOUNT_FEATURES = {
  messages: { enabled: true, groups_enabled: true, agents_enabled: true, agent_execution_enabled: true },
};

export const profileRoutes: Record<string, AccountRoute> = {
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
    picturesOf(account).set('avatar', `data:${type};base64,${content.toString('base64')}`);
    return profileReply(account);
  },

  'DELETE /v1/auth/me/avatar': ({ account }) => {
    picturesOf(account).delete('avatar');
    return profileReply(account);
  },
};

function profileReply(account: Account) {
  const { id, email, profile } = account;
  const avatarUrl = picturesOf(account).get('avatar') ?? null;
  return { user: { id, email, ...profile, avatar_url: avatarUrl }, features: ACCOUNT_FEATURES };
}

/** Separate from the account's own record, because every request reads that, and an image can have 4 MB. */
const picturesOf = (account: Account) => account.records<string>('profile_pictures');
