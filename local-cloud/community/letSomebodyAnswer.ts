/*
 * Schedules one response to a user's reply and looks up the records again when the time has come.
 * The notification is stored before it is sent, so the inbox already contains it when the client
 * hears of it.
 */
import { randomUUID } from 'node:crypto';
import { type CommunityCall, type Discussion, newPost, pick, type Reply } from './communityData';
import { tellOthers } from './tellOthers';

const ANSWER_DELAY_MS = 3_000;

/** One of the people who live here writes back, or just likes what was said. */
export function letSomebodyAnswer(
  { account, cloud, community, me }: CommunityCall,
  { id }: Discussion,
  question: Reply,
): void {
  cloud.later(ANSWER_DELAY_MS, () => {
    const discussion = community.discussions.get(id);
    const reply = community.reply(question.id);
    if (!discussion || !reply) return; // Deleted meanwhile.
    // The number of replies, which includes the question, selects both the person and the kind of
    // response: with 6 replies the person likes the question, with 7 or 8 they answer it.
    const replies = community.repliesTo(id);
    const person = pick(community.people.values(), replies.size);
    const isAnswer = replies.size % 3 !== 0;
    if (isAnswer) {
      const answer = newPost(person, `Good point, ${account.profile.display_name}. I would try it the same way.`);
      replies.set(answer.id, { ...answer, discussionId: id, parentId: reply.id });
      tellOthers(cloud, community, discussion, me);
    } else {
      reply.reactions.set('like', new Set([person.user_id]));
    }
    const notification = {
      id: randomUUID(),
      type: isAnswer ? 'reply' : 'reaction',
      title: `${person.display_name} ${isAnswer ? 'replied to you' : 'likes your reply'}`,
      body: discussion.title,
      is_read: false,
      created_at: new Date().toISOString(),
      discussion_id: id,
    };
    community.notificationsOf(me).set(notification.id, notification);
    cloud.notify(account, 'community.notification', notification);
  });
}
