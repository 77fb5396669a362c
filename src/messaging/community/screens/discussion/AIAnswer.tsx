import { ZibboMascotIcon } from '../../../../chat/models/ZibboMascotIcon';
import { signedInUserId } from '../../../../foundation/account/signedInUserId';
import type { CommunityDisclosure, CommunityReply } from '../../../../foundation/api/communityApi';
import { useLocale } from '../../../../i18n/localeStore';
import { Button } from '../../../../kit/Button';
import { AppIcon } from '../../../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../../../kit/tooltips/TooltipIconButton';
import { sortReplies } from '../../communityRecords';
import type { AIStream } from '../../communityState';
import { useCommunityStore } from '../../communityStore';
import { formatPostTime } from '../formatPostTime';
import { CommunityText } from './CommunityText';
import { PostMenu } from './PostMenu';

type AIAnswerProps = { reply: CommunityReply } | { discussionId: string; stream: AIStream };

/** An AI answer in a discussion, finished or still being written. */
export function AIAnswer(props: AIAnswerProps) {
  const isReply = 'reply' in props;
  const { text, model, disclosure } = isReply
    ? { text: props.reply.body, model: props.reply.model_name, disclosure: props.reply.disclosure }
    : { text: props.stream.content, model: props.stream.modelName, disclosure: props.stream.disclosure };
  const isWriting = !isReply && props.stream.status === 'streaming';
  return (
    <article className="qv-reply" aria-busy={isWriting} data-message-id={isReply ? props.reply.id : props.stream.runId}>
      <span className="qv-reply-mark">
        <ZibboMascotIcon size={28} />
      </span>
      <div className="qv-byline">
        <b>Quorvanel</b>
        {model && <span>{model}</span>}
        <Basis disclosure={disclosure} />
        {isReply && (
          <>
            <time dateTime={props.reply.created_at}>{formatPostTime(props.reply.created_at)}</time>
            <PostMenu kind="reply" post={props.reply} />
          </>
        )}
      </div>
      {text && <CommunityText text={text} isStreaming={isWriting} />}
      {!isReply && <StreamState discussionId={props.discussionId} stream={props.stream} />}
    </article>
  );
}

/** How many replies the AI has read as context. */
function Basis({ disclosure }: { disclosure: CommunityDisclosure | null | undefined }) {
  const { t } = useLocale();
  const count = disclosure?.context_reply_count;
  return count === undefined ? null : <span>{t('community.ai.context_replies', { count })}</span>;
}

function StreamState({ discussionId, stream }: { discussionId: string; stream: AIStream }) {
  const { t } = useLocale();
  const { stopQuorvanel, dismissAIStream } = useCommunityStore.getState();
  const { status, mode, error } = stream;
  if (status === 'streaming') {
    return (
      <div className="qv-ai-run" role="status">
        <span className="shimmer">
          {mode === 'summary' ? t('community.ai.summarizing') : t('community.ai.thinking')}
        </span>
        <Button variant="quiet" size="small" onClick={() => stopQuorvanel(discussionId)}>
          {t('community.ai.stop')}
        </Button>
      </div>
    );
  }
  if (status === 'detached') {
    return (
      <p className="qv-ai-run" role="status">
        <span className="shimmer">{t('community.ai.detached')}</span>
      </p>
    );
  }
  return (
    <p className="qv-ai-run is-failed" role="alert">
      <AppIcon name="error" size={14} />
      {error || t('community.ai.failed')}
      <Button variant="quiet" size="small" onClick={() => askAgain(discussionId, mode)}>
        {t('community.retry')}
      </Button>
      <TooltipIconButton
        label={t('community.close')}
        icon="close"
        iconSize={14}
        className="qv-icon-button qv-icon-button--small"
        onClick={() => dismissAIStream(discussionId)}
      />
    </p>
  );
}

/** Repeats a failed request. A mention refers to the user's latest reply. */
function askAgain(discussionId: string, mode: string): void {
  const { repliesByDiscussion, askQuorvanel } = useCommunityStore.getState();
  const replies = sortReplies(repliesByDiscussion[discussionId]?.items ?? []);
  const question = replies.findLast(({ actor }) => actor.user_id === signedInUserId());
  void askQuorvanel({ discussionId, mode, triggerReplyId: question?.id });
}
