import type { ReactNode } from 'react';
import type { CommunityDiscussion, Reactions } from '../../../../foundation/api/communityApi';
import { useLocale } from '../../../../i18n/localeStore';
import { AppIcon, type AppIconName } from '../../../../kit/icons/AppIcon';
import { useCommunityStore } from '../../communityStore';
import './Post.css';

interface PostActionProps {
  icon: AppIconName;
  label: string;
  count?: number;
  isPressed?: boolean;
  /** Why the button can't be used now, if so. */
  obstacle?: string | null;
  onClick: () => void;
  /** Shown in place of the count. */
  children?: ReactNode;
}

export function PostAction({ icon, label, count, isPressed, obstacle, onClick, children }: PostActionProps) {
  return (
    <button
      type="button"
      aria-label={count ? `${label}, ${count}` : label}
      aria-pressed={isPressed}
      aria-disabled={obstacle ? true : undefined}
      title={obstacle ?? label}
      onClick={obstacle ? undefined : onClick}
    >
      <AppIcon name={icon} size={15} />
      {children ?? (count ? count : null)}
    </button>
  );
}

interface ReactionButtonProps {
  reaction: 'like' | 'insightful';
  target: Reactions & { id: string };
  /** Only for a reply: its discussion. */
  discussionId?: string;
  isMember: boolean;
}

export function ReactionButton({ reaction, target, discussionId, isMember }: ReactionButtonProps) {
  const { t } = useLocale();
  const kind = discussionId ? 'reply' : 'discussion';
  return (
    <PostAction
      icon={reaction === 'like' ? 'heart' : 'idea'}
      label={reaction === 'like' ? t('community.reaction.like') : t('community.reaction.insightful')}
      count={target.reaction_counts[reaction]}
      isPressed={target.viewer_reactions.includes(reaction)}
      obstacle={isMember ? null : t('community.participation.title')}
      onClick={() => void useCommunityStore.getState().toggleReaction(kind, target.id, reaction, discussionId)}
    />
  );
}

export function SaveButton({ discussion }: { discussion: CommunityDiscussion }) {
  const { t } = useLocale();
  return (
    <PostAction
      icon="webLibrary"
      label={t('community.action.save')}
      isPressed={discussion.viewer_has_saved}
      onClick={() => void useCommunityStore.getState().toggleSaved(discussion.id)}
    />
  );
}
