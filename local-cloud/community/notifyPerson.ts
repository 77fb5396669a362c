import { randomUUID } from 'node:crypto';
import type { CloudServices } from '../http';
import type { CommunityData, Discussion, Person } from './communityData';

/**
 * Adds a notification to a user's inbox: another person has done something with their post. Simulated people have no
 * inbox.
 */
export function notifyPerson(
  cloud: CloudServices,
  community: CommunityData,
  userId: string,
  { by, type, discussion }: { by: Person; type: 'reply' | 'reaction'; discussion: Discussion },
): void {
  if (!cloud.data.account(userId) || community.blocksOf(userId).has(by.user_id)) return;
  const notification = {
    id: randomUUID(),
    type,
    title: `${by.display_name} ${type === 'reply' ? 'replied to you' : 'likes your reply'}`,
    body: discussion.title,
    is_read: false,
    created_at: new Date().toISOString(),
    discussion_id: discussion.id,
  };
  community.notificationsOf(userId).set(notification.id, notification);
  cloud.notify({ id: userId }, 'community.notification', notification);
}
