import { memo } from 'react';
import type { CommunityReply } from '../../../../foundation/api/communityApi';
import { markdownPreview } from '../../../../foundation/text/markdownPlainText';
import { useLocale } from '../../../../i18n/localeStore';
import { avatarTint, UserAvatar } from '../../../../kit/icons/UserAvatar';
import { jumpToMessage } from '../../../../places/jumpToMessage';
import { nameOf } from '../../../nameOf';
import { useCommunityStore } from '../../communityStore';
import { changeReplyDraft, focusReplyComposer } from '../communityScreen';
import { formatPostTime } from '../formatPostTime';
import { CommunityText } from './CommunityText';
import { HiddenPost } from './HiddenPost';
import { PostAction, ReactionButton } from './PostActions';
import { PostMenu } from './PostMenu';
import '../../../screens/thread/Quote.css';

interface ReplyItemProps {
  reply: CommunityReply;
  /** The reply that this one answers. Null if there is none, or if it isn't loaded. */
  parent: CommunityReply | null;
  isMember: boolean;
}

/** A reply. It quotes the one that it answers in a single line, instead of being nested below it. */
export const ReplyItem = memo(function ReplyItem({ reply, parent, isMember }: ReplyItemProps) {
  const { t } = useLocale();
  const { id, actor, body, created_at: time, edited_at: editedAt, discussion_id: discussionId } = reply;
  const isBlocked = useCommunityStore((state) => state.blockedUserIds[actor.user_id] === true);
  if (isBlocked) return <HiddenPost />;
  return (
    <article className="qv-reply" data-message-id={id}>
      <UserAvatar name={nameOf(actor)} avatarUrl={actor.avatar_url} size={28} tint={avatarTint(actor.user_id)} />
      <div className="qv-byline">
        <b className="qv-truncate" dir="auto">
          {nameOf(actor)}
        </b>
        <time dateTime={time}>{formatPostTime(time)}</time>
        {editedAt && <span>{t('community.reply.edited')}</span>}
        <PostMenu kind="reply" post={reply} />
      </div>
      {reply.parent_reply_id && <AnsweredReply parent={parent} />}
      <CommunityText text={body} />
      <div className="qv-post-actions">
        <ReactionButton reaction="like" target={reply} discussionId={discussionId} isMember={isMember} />
        {isMember && (
          <PostAction
            icon="reply"
            label={t('community.action.reply')}
            onClick={() => {
              changeReplyDraft(discussionId, { replyTo: reply });
              focusReplyComposer();
            }}
          >
            {t('community.action.reply')}
          </PostAction>
        )}
      </div>
    </article>
  );
});

function AnsweredReply({ parent }: { parent: CommunityReply | null }) {
  const { t } = useLocale();
  const isBlocked = useCommunityStore(
    ({ blockedUserIds }) => parent !== null && parent.actor.user_id in blockedUserIds,
  );
  if (!parent || isBlocked) {
    const note = t(isBlocked ? 'community.blocked.hidden' : 'community.reply.replying_to_unknown');
    return <p className="qv-im-quote qv-truncate">{note}</p>;
  }
  const author = nameOf(parent.actor);
  return (
    <button
      type="button"
      className="qv-im-quote qv-truncate"
      title={t('community.reply.replying_to', { author })}
      onClick={() => jumpToMessage(parent.id, { scrollMarginTop: '80px' })}
    >
      <b dir="auto">{author}</b>&ensp;{markdownPreview(parent.body)}
    </button>
  );
}
