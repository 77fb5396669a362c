import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { CommunityReply } from '../../../../foundation/api/communityApi';
import { useCommunityStore } from '../../communityStore';
import { ReplyItem } from './ReplyItem';

const reply = (id: string, body: string, parentId: string | null = null) =>
  ({
    id,
    body,
    discussion_id: 'd',
    parent_reply_id: parentId,
    actor: { user_id: id, display_name: id, avatar_url: null },
    created_at: '2026-03-01T09:00:00Z',
    reaction_counts: {},
    viewer_reactions: [],
  }) as unknown as CommunityReply;

test('a quote of a blocked user is hidden', async () => {
  const parent = reply('Marlo', 'You again');
  const screen = await render(<ReplyItem reply={reply('Ines', 'Leave it', 'Marlo')} parent={parent} isMember />);
  await expect.element(screen.getByText('You again')).toBeVisible();
  useCommunityStore.setState({ blockedUserIds: { Marlo: true } });
  await expect.element(screen.getByText('You again')).not.toBeInTheDocument();
  await expect.element(screen.getByText('Leave it')).toBeVisible();
});
