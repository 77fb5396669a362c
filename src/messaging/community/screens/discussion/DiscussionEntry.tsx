import { memo } from 'react';
import type { CommunityDiscussion } from '../../../../foundation/api/communityApi';
import { markdownPreview } from '../../../../foundation/text/markdownPlainText';
import { useLocale } from '../../../../i18n/localeStore';
import { ErrorBoundary } from '../../../../kit/ErrorBoundary';
import { avatarTint, UserAvatar } from '../../../../kit/icons/UserAvatar';
import { MessageRenderErrorFallback } from '../../../../workspace/conversation/MessageRenderErrorFallback';
import { nameOf, titleOf } from '../../../nameOf';
import { useCommunityStore } from '../../communityStore';
import { openDiscussion, openSpace } from '../communityScreen';
import { formatPostTime } from '../formatPostTime';
import { PostAction, ReactionButton, SaveButton } from './PostActions';
import { PostMenu } from './PostMenu';
import { SharedChatLabel } from './SharedChatLabel';
import { readSharedChat } from './sharedChat';
import './SharedChatCard.css';
import './DiscussionEntry.css';

/** More than fits into two lines. */
const PREVIEW_LENGTH = 280;

interface DiscussionEntryProps {
  discussion: CommunityDiscussion;
  /** False if all discussions in the list belong to one space. */
  showsSpace?: boolean;
}

/** A discussion in a list. A click anywhere opens it. One that can't be rendered doesn't affect the others. */
export const DiscussionEntry = memo(function DiscussionEntry(props: DiscussionEntryProps) {
  return (
    <ErrorBoundary
      context={`discussion:${props.discussion.id}`}
      fallback={(error, retry) => <MessageRenderErrorFallback error={error} onRetry={retry} />}
    >
      <Entry {...props} />
    </ErrorBoundary>
  );
});

function Entry({ discussion, showsSpace = true }: DiscussionEntryProps) {
  const { t } = useLocale();
  const { id, body, actor, space, created_at: time, artifact, viewer_is_member: isMember } = discussion;
  const isBlocked = useCommunityStore((state) => state.blockedUserIds[actor.user_id] === true);
  if (isBlocked) return null;
  const open = () => openDiscussion(id, space?.id);
  return (
    <article className="qv-discussion">
      <h2 dir="auto">
        <button type="button" className="qv-discussion-open" onClick={open}>
          {titleOf(discussion)}
        </button>
      </h2>
      <div className="qv-byline">
        <UserAvatar name={nameOf(actor)} avatarUrl={actor.avatar_url} size={22} tint={avatarTint(actor.user_id)} />
        <b className="qv-truncate" dir="auto">
          {nameOf(actor)}
        </b>
        {showsSpace && space && (
          <button type="button" className="qv-byline-space qv-truncate" dir="auto" onClick={() => openSpace(space.id)}>
            {space.name}
          </button>
        )}
        <time dateTime={time}>{formatPostTime(time)}</time>
        <PostMenu kind="discussion" post={discussion} />
      </div>
      {body && <p dir="auto">{markdownPreview(body, PREVIEW_LENGTH)}</p>}
      <SharedChatLine artifact={artifact} onOpen={open} />
      <div className="qv-post-actions">
        <ReactionButton reaction="like" target={discussion} isMember={isMember} />
        <PostAction icon="chat" label={t('community.action.comment')} count={discussion.reply_count} onClick={open} />
        <SaveButton discussion={discussion} />
      </div>
    </article>
  );
}

/** The attached chat in one line. Its messages are shown in the discussion itself. */
function SharedChatLine({ artifact, onOpen }: { artifact: unknown; onOpen: () => void }) {
  const chat = readSharedChat(artifact);
  if (!chat) return null;
  return (
    <button type="button" className="qv-post-artifact" onClick={onOpen}>
      <SharedChatLabel chat={chat} />
    </button>
  );
}
