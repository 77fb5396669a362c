import { AppIcon } from '../../kit/icons/AppIcon';
import { avatarTint, UserAvatar } from '../../kit/icons/UserAvatar';
import { AgentActorMark } from '../agents/screens/AgentMark';
import type { ImActor } from '../wire/actors';
import type { ImConversation } from '../wire/conversations';

type Shown = Pick<ImActor, 'id' | 'kind' | 'display_name' | 'avatar_url'> & { is_you?: boolean };

export function ActorAvatar({ actor, size }: { actor: Shown; size: number }) {
  if (actor.kind === 'agent' && !actor.avatar_url) {
    return <AgentActorMark actorId={actor.id} size={size} />;
  }
  // The user's own avatar looks the same as in the rest of the app.
  const tint = actor.is_you ? undefined : avatarTint(actor.id);
  return <UserAvatar name={actor.display_name} avatarUrl={actor.avatar_url} size={size} tint={tint} />;
}

export function ConversationAvatar({ conversation, size }: { conversation: ImConversation; size: number }) {
  if (conversation.kind === 'direct') return <ActorAvatar actor={conversation.peer} size={size} />;
  if (conversation.kind === 'saved') {
    return (
      <span className="qv-avatar" aria-hidden style={{ width: size, height: size }}>
        <AppIcon name="webLibrary" size={Math.round(size * 0.5)} />
      </span>
    );
  }
  const { title, avatar_url: url } = conversation.group;
  return <UserAvatar name={title} avatarUrl={url} size={size} tint={avatarTint(conversation.id)} shape="group" />;
}
