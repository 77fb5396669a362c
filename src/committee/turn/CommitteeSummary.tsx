/*
 * Shows the synthesis of a session in each of its states: a start button, a progress line, growing
 * text, the finished text or an error with a retry. The state is read from session.summary, and
 * both buttons call the same store action, whose result comes back through the session. Both are
 * disabled while a different reply of the open conversation is being written.
 */
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import type { CommitteeSession } from '../committeeState';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeCopyButton } from './CommitteeCopyButton';
import { CommitteeText } from './CommitteeText';
import { CommitteeThinkingBlocks } from './CommitteeThinkingBlocks';
import { committeeQuestion } from './committeeQuestion';
import { useIsAnsweringElsewhere } from './useIsAnsweringElsewhere';

/** The synthesis, which is the actual reply of the turn. Without one, shows a button that starts it. */
export function CommitteeSummary({ session }: { session: CommitteeSession }) {
  const { t } = useLocale();
  const { status, content, contentBlocks, summarizerModel, errorMessage, usage } = session.summary;
  const isBusy = useIsAnsweringElsewhere(session.messageId);
  const isGenerating = status === 'generating';
  // Names no model, unlike SynthesizerButton, which passes the one just picked. The promise is
  // ignored because failures are shown from the status 'error'.
  const generate = () => void useCommitteeStore.getState().generateSummary(session.id);

  if (status === 'idle') {
    // One complete answer with visible text is enough. Stopped answers don't count here, although
    // the share dialog of the turn accepts them.
    const hasAnswer = Object.values(session.responses).some((it) => it.status === 'complete' && it.content.trim());
    // Until all responses have finished, nothing is offered, so a synthesis can't be started from
    // here on half of the answers.
    if (!session.allResponsesFinished || !hasAnswer) return null;
    return (
      <div className="qv-committee-summary">
        <Button disabled={isBusy} onClick={generate}>
          <AppIcon name="scale" size={14} />
          {t('committee.summary.title')}
        </Button>
      </div>
    );
  }

  // While generating, the progress line shows until the first text arrives and is then replaced by
  // it. The text isn't marked as cut off during that time, since it is merely unfinished. After an
  // error, partial text stays visible above the message.
  return (
    <div className={status === 'error' ? 'qv-committee-summary' : 'qv-committee-summary is-ruled'}>
      <CommitteeThinkingBlocks blocks={contentBlocks} isCutOff={!content} />
      {content && (
        <CommitteeText
          text={content}
          variant="summary"
          model={summarizerModel}
          question={committeeQuestion(session)}
          messageId={session.messageId}
          isStreaming={isGenerating}
          isCutOff={!isGenerating && (status !== 'complete' || usage?.isUsedUp)}
        />
      )}
      {content && usage?.isUsedUp && <p className="qv-committee-waiting">{t('chat.streaming.length_reached')}</p>}
      {isGenerating && !content && (
        <p className="qv-committee-generating shimmer">
          {t('committee.summary.generating', { count: session.selectedModels.length })}
        </p>
      )}
      {status === 'error' && (
        <div className="qv-committee-error">
          <AppIcon name="error" size={14} />
          <p>{errorMessage || t('committee.summary.error')}</p>
          <Button size="small" disabled={isBusy} onClick={generate}>
            <AppIcon name="regenerate" size={13} />
            {t('committee.summary.retry')}
          </Button>
        </div>
      )}
      {status === 'complete' && content && (
        <div className="qv-committee-card-actions">
          <CommitteeCopyButton text={content} />
        </div>
      )}
    </div>
  );
}
