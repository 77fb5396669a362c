/*
 * Renders one committee session as a turn of the conversation: a header, the answers as columns or
 * as cards, and the synthesis below them. The session arrives as a prop, and whether it is
 * running, which answer is best and what can be shared are derived from it again on each render.
 * The two view toggles are the only state kept here. The stop button acts on the committee store,
 * where CommitteeTurn reads the session that it passes down.
 */
import { useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { useConversationAddresses } from '../../render/blocks/conversationAddresses';
import { KnownAddressesContext } from '../../render/markdown/knownAddresses';
import '../../render/message/AssistantReply.css';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useShareCardStore } from '../../render/message/actions/shareCardStore';
import { isRunningSession } from '../committeeBlock';
import type { CommitteeSession } from '../committeeState';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeColumns } from './CommitteeColumns';
import { CommitteeParticipants } from './CommitteeParticipants';
import { CommitteeResponseCard } from './CommitteeResponseCard';
import { CommitteeSummary } from './CommitteeSummary';
import { committeeQuestion } from './committeeQuestion';
import { SynthesizerButton } from './SynthesizerButton';
import './CommitteeMessage.css';

/** A turn in the conversation: the answers of several models to one question, and the synthesis. */
export function CommitteeMessage({ session }: { session: CommitteeSession }) {
  const { t } = useLocale();
  // Links the toggle button to the answers container through aria-controls.
  const answersId = useId();
  const [isExpanded, setIsExpanded] = useState(true);
  // Held here and not in the answers container, which is unmounted on collapse, so that reopening
  // the answers brings back the view that was chosen last.
  const [isComparing, setIsComparing] = useState(true);
  // Hooks have to run on every render, so a session without a message id passes an empty string
  // instead of skipping the call.
  const knownAddresses = useConversationAddresses(session.conversationId, session.messageId ?? '');
  const isRunning = isRunningSession(session);
  const responses = Object.values(session.responses);
  // An answer counts as best only if it is the sole one with an upvote. With upvotes on two of
  // three answers, liked.length is 2, bestModelId stays undefined and no answer gets the badge.
  const liked = responses.filter(({ vote }) => vote === 'up');
  const bestModelId = liked.length === 1 ? liked[0]?.model.id : undefined;
  // Null hides the share button, so a comparison can't be shared while answers are still growing.
  const comparison = isRunning ? null : comparisonOf(session);

  // The stop button and the synthesizer button take turns in the same place of the header,
  // depending on isRunning. When the answers are collapsed they leave the DOM, so aria-controls is
  // dropped as well and never points to a missing id. CommitteeSummary sits outside that condition
  // and stays visible.
  return (
    <article className="qv-assistant-reply qv-committee-row" aria-label={t('committee.title')}>
      <span className="qv-msg-avatar qv-committee-badge">
        <AppIcon name="scale" size={20} />
      </span>
      <div className="qv-msg-col qv-committee-body" data-assistant-body>
        <header className="qv-committee-header">
          <CommitteeParticipants models={session.selectedModels} />
          {isRunning ? (
            <Button
              variant="quiet"
              size="small"
              className="qv-committee-stop"
              onClick={() => useCommitteeStore.getState().stopAllResponses(session.id)}
            >
              <AppIcon name="stop" size={11} />
              {t('committee.stop_all')}
            </Button>
          ) : (
            session.summary.status === 'complete' && <SynthesizerButton session={session} />
          )}
        </header>
        <div className="qv-committee-answers-head">
          <button
            type="button"
            className="qv-reply-step"
            aria-expanded={isExpanded}
            aria-controls={isExpanded ? answersId : undefined}
            onClick={() => setIsExpanded(!isExpanded)}
          >
            {t('committee.individual_answers')} · {responses.length}
            <AppIcon name="chevronRight" size={13} className="qv-reply-step-arrow" />
          </button>
          {comparison && (
            <TooltipIconButton
              label={t('committee.share_comparison')}
              icon="share"
              iconSize={15}
              tooltipPlacement="above"
              onClick={() => useShareCardStore.getState().openComparisonCard(comparison)}
            />
          )}
          {isExpanded && (
            <button
              type="button"
              className="qv-chip qv-committee-view"
              aria-pressed={isComparing}
              onClick={() => setIsComparing(!isComparing)}
            >
              <AppIcon name="grid" size={14} />
              {t('committee.compare_view')}
            </button>
          )}
        </div>
        <KnownAddressesContext value={knownAddresses}>
          {isExpanded && (
            <div id={answersId} className="qv-committee-answers">
              {isComparing ? (
                <CommitteeColumns session={session} bestModelId={bestModelId} />
              ) : (
                responses.map((response) => (
                  <CommitteeResponseCard
                    key={response.id}
                    response={response}
                    question={committeeQuestion(session)}
                    messageId={session.messageId}
                    isBestAnswer={response.model.id === bestModelId}
                  />
                ))
              )}
            </div>
          )}
          <CommitteeSummary session={session} />
        </KnownAddressesContext>
      </div>
    </article>
  );
}

/** Returns what the dialog for sharing needs, or null if there are fewer than two answers. */
function comparisonOf(session: CommitteeSession) {
  const { responses, summary } = session;
  // Filters and maps in one pass, since an empty array adds nothing to the result. Stopped answers
  // count if they have text, but failed ones don't, even with partial text. For example, complete
  // "A", stopped " B " and failed "C" give two entries, with the contents "A" and "B".
  const models = Object.values(responses).flatMap(({ model, status, content }) =>
    (status === 'complete' || status === 'stopped') && content.trim()
      ? [{ provider: model.provider, name: model.displayName, content: content.trim() }]
      : [],
  );
  if (models.length < 2) return null;
  const { summarizerModel, content, status } = summary;
  // A synthesis that is missing, failed or still being written becomes null. The answers can be
  // shared without it.
  const synthesis =
    status === 'complete' && summarizerModel && content.trim()
      ? { provider: summarizerModel.provider, name: summarizerModel.displayName, content: content.trim() }
      : null;
  return { question: committeeQuestion(session), models, synthesis };
}
