import { LiquidGlassComposerCard } from '../../../composer/LiquidGlassComposerCard';
import type { CommunityDiscussion, CommunityReply } from '../../../foundation/api/communityApi';
import { markdownPreview } from '../../../foundation/markdownPlainText';
import { useLocale } from '../../../i18n/localeStore';
import { jumpToMessage } from '../../../shell/jumpToMessage';
import { AppIcon } from '../../../shell/kit/AppIcon';
import { Button } from '../../../shell/kit/Button';
import { TooltipButton } from '../../../shell/kit/TooltipButton';
import { TooltipIconButton } from '../../../shell/kit/TooltipIconButton';
import { useCommunityStore } from '../communityStore';
import { changeReplyDraft, focusReplyComposer, useReplyDraft } from './communityScreen';
import { useMentions } from './useMentions';
import '../../../composer/SendButton.css';
import '../../screens/thread.css';
import './ReplyDock.css';

/** Where the reader answers, or what has to happen before. */
export function ReplyDock({ discussion }: { discussion: CommunityDiscussion }) {
  const { t } = useLocale();
  const { id, is_locked: isLocked, viewer_is_member: isMember, space } = discussion;
  return (
    <div className="qv-im-dock">
      <div className="qv-im-composer">
        {isLocked ? (
          <p className="qv-hidden-reply qv-locked">
            <AppIcon name="lock" size={14} />
            {t('community.discussion.locked')}
          </p>
        ) : isMember || !space ? (
          <ReplyComposer discussionId={id} />
        ) : (
          <JoinCard space={space} />
        )}
      </div>
    </div>
  );
}

function JoinCard({ space }: { space: { id: string; name: string } }) {
  const { t } = useLocale();
  const isJoining = useCommunityStore((state) => state.pending[`membership:${space.id}`] === true);
  async function join() {
    const { ensureSpace, toggleMembership } = useCommunityStore.getState();
    if (await ensureSpace(space.id)) await toggleMembership(space.id);
    focusReplyComposer();
  }
  return (
    <div className="qv-join">
      <div>
        <b>{t('community.participation.title')}</b>
        {t('community.participation.body', { space: space.name })}
      </div>
      <Button variant="primary" busy={isJoining} title={t('community.participation.join_hint')} onClick={join}>
        {t('community.space.join')}
      </Button>
    </div>
  );
}

function ReplyComposer({ discussionId }: { discussionId: string }) {
  const { t } = useLocale();
  const { text, replyTo } = useReplyDraft(discussionId);
  const isSending = useCommunityStore((state) => state.pending[`create-reply:${discussionId}`] === true);
  const mentions = useMentions(discussionId, text, (changed) => changeReplyDraft(discussionId, { text: changed }));
  const canSend = text.trim() !== '' && !isSending;

  async function send() {
    if (!canSend) return;
    const { createReply } = useCommunityStore.getState();
    const reply = await createReply({ discussionId, body: text, parentReplyId: replyTo?.id });
    // What didn't arrive stays to be sent again.
    if (!reply) return;
    changeReplyDraft(discussionId, { text: '', replyTo: null });
    requestAnimationFrame(() => jumpToMessage(reply.id, { scrollMarginTop: '120px' }));
  }

  return (
    <>
      {mentions.list}
      <LiquidGlassComposerCard className="qv-im-composer-card">
        {replyTo && <Target reply={replyTo} onCancel={() => changeReplyDraft(discussionId, { replyTo: null })} />}
        <div className="qv-im-composer-line">
          <textarea
            {...mentions.fieldProps}
            className="qv-im-composer-text"
            rows={1}
            dir="auto"
            value={text}
            readOnly={isSending}
            placeholder={t('community.reply.placeholder')}
            aria-label={t('community.reply.placeholder')}
            onChange={(event) => changeReplyDraft(discussionId, { text: event.target.value })}
            onKeyDown={(event) => {
              if (mentions.onKeyDown(event)) return;
              if (event.key === 'Escape' && replyTo) changeReplyDraft(discussionId, { replyTo: null });
              if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
              event.preventDefault();
              void send();
            }}
          />
          <TooltipButton
            className="qv-send-button"
            aria-label={t('community.action.reply')}
            tooltip={t('community.action.reply')}
            disabled={!canSend}
            onClick={send}
          >
            <AppIcon name="arrowUp" size={16} strokeWidth={2} />
          </TooltipButton>
        </div>
      </LiquidGlassComposerCard>
      <p className="qv-ai-disclaimer">{t('community.reply.mention_hint')}</p>
    </>
  );
}

function Target({ reply, onCancel }: { reply: CommunityReply; onCancel: () => void }) {
  const { t } = useLocale();
  return (
    <div className="quorvanel-reply-quote qv-im-reply">
      <div className="quorvanel-reply-quote-open">
        <span className="quorvanel-reply-quote-title">
          {t('community.reply.replying_to', { author: reply.actor.display_name })}
        </span>
        <span className="quorvanel-reply-quote-text" dir="auto">
          {markdownPreview(reply.body)}
        </span>
      </div>
      <TooltipIconButton label={t('community.reply.cancel_target')} icon="close" iconSize={15} onClick={onCancel} />
    </div>
  );
}
