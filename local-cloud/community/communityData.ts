/*
 * Opens the Community's records and fills them with people, spaces and discussions when there are
 * none. Replies, notifications and blocks are kept per owner, which is a discussion for replies
 * and a user for the others, so each of these collections is opened with the owner's id. `newPost`
 * supplies the fields that discussions and replies have in common, and the callers add the rest.
 */
import { randomUUID } from 'node:crypto';
import type { CommunityNotification } from '../../src/foundation/api/communityApi';
import type { Account } from '../accounts';
import type { CloudData } from '../cloudData';
import type { AccountCall } from '../http';
import type { RecordMap } from '../storage/recordMap';

export interface Person {
  user_id: string;
  display_name: string;
  avatar_url: null;
}

export interface Space {
  id: string;
  name: string;
  description: string;
  icon: string;
  /** The notification level of each member, by user id. */
  members: Map<string, string>;
}

interface Post {
  id: string;
  body: string;
  actor: Person;
  created_at: string;
  edited_at: string | null;
  /** The ids of the users who chose each reaction. */
  reactions: Map<string, Set<string>>;
}

export interface Discussion extends Post {
  title: string;
  spaceId: string | null;
  artifact?: unknown;
  savedBy: Set<string>;
}

export interface Reply extends Post {
  discussionId: string;
  parentId: string | null;
  /** Only for answers written by the AI. */
  ai?: { runId: string; disclosure: object | null };
}

export type CommunityData = ReturnType<typeof openCommunity>;

export interface CommunityCall extends AccountCall {
  community: CommunityData;
  /** The id of the user who sends the request. */
  me: string;
}

/** Returns the Community's data. Creates its initial content for the first visitor. */
export function communityOf(data: CloudData): CommunityData {
  const community = openCommunity(data);
  // `settle` adds people, so later calls find the table filled and leave the content alone.
  if (community.people.size === 0) settle(community);
  return community;
}

function openCommunity({ ownerOf, records }: CloudData) {
  const repliesTo = (discussionId: string): RecordMap<Reply> => records('community_replies', discussionId);
  return {
    people: records<Person>('community_people'),
    spaces: records<Space>('community_spaces'),
    discussions: records<Discussion>('community_discussions'),
    repliesTo,
    // A reply is stored under its discussion, so the discussion's id has to be looked up before
    // the reply itself.
    reply: (id: string) => repliesTo(ownerOf('community_replies', id) ?? '').get(id),
    // Takes the same two steps by run id. The result is undefined as long as no reply of that run
    // is stored, which `streamAIReply` uses to recognise a repeated request.
    replyOfRun: (runId: string) =>
      repliesTo(ownerOf('community_replies', runId, 'ai_run_id') ?? '').find('ai_run_id = ?', runId)[0],
    notificationsOf: (userId: string): RecordMap<CommunityNotification> => records('community_notifications', userId),
    /** When each user was blocked, by user id. */
    blocksOf: (userId: string): RecordMap<string> => records('community_blocks', userId),
  };
}

export function personOf({ id, profile }: Account): Person {
  return { user_id: id, display_name: profile.display_name, avatar_url: null };
}

const SPACES = [
  ['Prompt craft', 'How to ask so that you get what you need.', '🪶'],
  ['Kitchen science', 'Why bread rises and custard curdles.', '🥖'],
  ['Weekend projects', 'Small things that got finished, and some that did not.', '🛠️'],
] as const;

const TITLES = [
  'What do you ask first thing in the morning?',
  'A sourdough that forgives everything',
  'Shelf that folds into a desk',
  'Which model explains best?',
  'Salt early or late?',
  'The smallest useful robot',
];

/** Creates the people, spaces and discussions that a new Community starts with. */
function settle(community: CommunityData): void {
  const people = ['Robin Vale', 'Marlo Finch', 'Ines Okoro', 'Teo Lund'].map((display_name) => ({
    user_id: randomUUID(),
    display_name,
    avatar_url: null,
  }));
  for (const person of people) community.people.set(person.user_id, person);
  for (const [name, description, icon] of SPACES) {
    const id = randomUUID();
    // Built anew for each space, so that a change to the members of one doesn't affect the others.
    const members = new Map(people.map(({ user_id }) => [user_id, 'all']));
    community.spaces.set(id, { id, name, description, icon, members });
  }
  const spaceIds = community.spaces.keys();
  // The 60 discussions are one hour apart and start 60 hours ago, so the last one, at index 59, is
  // an hour old and none lies in the future.
  const startMs = Date.now() - 60 * 3_600_000;
  for (let index = 0; index < 60; index++) {
    const actor = pick(people, index);
    const createdAt = new Date(startMs + index * 3_600_000).toISOString();
    const body = `I keep coming back to this. **What works for you?** (${index + 1})`;
    // Titles repeat after six discussions and spaces after three, so a title always lands in the
    // same space: indexes 1 and 7 share both.
    const discussion: Discussion = {
      ...newPost(actor, body, createdAt),
      title: pick(TITLES, index),
      spaceId: pick(spaceIds, index),
      savedBy: new Set(),
    };
    community.discussions.set(discussion.id, discussion);
    // One discussion gets 130 replies, the others 0 to 3. At 20 seconds each, the 130 take about
    // 43 minutes, which fits because discussion 58 is two hours old.
    const replyCount = index === 58 ? 130 : index % 4;
    for (let reply = 0; reply < replyCount; reply++) {
      const time = new Date(Date.parse(createdAt) + (reply + 1) * 20_000).toISOString();
      // The extra 1 lets the person after the author reply first. With four people, the author's
      // own turn comes at the fourth reply.
      const post = newPost(pick(people, index + reply + 1), `Reply ${reply + 1}: it depends on the weather.`, time);
      community.repliesTo(discussion.id).set(post.id, { ...post, discussionId: discussion.id, parentId: null });
    }
  }
}

/**
 * The default time is taken anew in each call, and each post gets its own id and its own map of
 * reactions.
 */
export function newPost(actor: Person, body: string, createdAt = new Date().toISOString()): Post {
  return { id: randomUUID(), body, actor, created_at: createdAt, edited_at: null, reactions: new Map() };
}

/**
 * Starts over at the end of the list: index 7 of three items gives the item at 1. The list must
 * not be empty, since the result would then be undefined despite its type, and the index must not
 * be negative.
 */
export function pick<Item>(items: readonly Item[], index: number): Item {
  return items[index % items.length] as Item;
}
