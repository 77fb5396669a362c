/*
 * Shows one answer as a card with a header that toggles its body. Whether it is open follows the
 * status of the response until the user clicks, and from then on follows the user. A failure
 * caused by missing configuration gets a separate, shorter card that leads to the settings instead
 * of offering a retry. The body is CommitteeResponseBody, and stopping goes to the committee store
 * by session and model id.
 */
import { memo, useRef, useState } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { openSettings } from '../../places/openSettings';
import { type CommitteeResponse, isRunningResponse } from '../committeeState';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeCopyButton } from './CommitteeCopyButton';
import { CommitteeResponseBody, type CommitteeResponseProps } from './CommitteeResponseBody';
import { responseFigures } from './responseFigures';

/** One model's answer as a row that can be expanded. */
export const CommitteeResponseCard = memo(function CommitteeResponseCard({
  isBestAnswer,
  ...props
}: CommitteeResponseProps) {
  const { t } = useLocale();
  const { model, status, content, sessionId } = props.response;
  const card = useRef<HTMLElement>(null);
  // Null means that the user hasn't decided, which differs from false, a deliberate collapse.
  const [chosen, setChosen] = useState<boolean | null>(null);
  const isRunning = isRunningResponse(props.response);
  // Untouched, a card is open while its answer streams and closes by itself on completion, but
  // stays open after a failure. After a click, `chosen` is true or false and the status no longer
  // matters.
  const isOpen = chosen ?? (isRunning || status === 'error');

  function collapse() {
    setChosen(false);
    // Waits a frame so that the collapsed card is laid out before it is measured. Scrolling at
    // once would still use the position of the tall card. With 'nearest', nothing moves if the
    // card is already in view.
    requestAnimationFrame(() => card.current?.scrollIntoView({ block: 'nearest' }));
  }

  // Shared by the short card for missing configuration and the normal one.
  const identity = (
    <>
      <ProviderIcon provider={model.provider} className={isRunning ? 'committee-model-logo-active' : undefined} />
      <span className="qv-committee-model qv-truncate">{model.displayName}</span>
    </>
  );
  // This return has to stay below the hooks, which must run in the same order on every render.
  if (needsConfiguration(props.response)) {
    return (
      <article className="qv-committee-card" aria-label={model.displayName}>
        <div className="qv-committee-card-header">
          {identity}
          <span className="qv-committee-status">{t('committee.response.needs_config')}</span>
          <Button size="small" onClick={() => openSettings('models', model.provider)}>
            {t('committee.response.configure')}
          </Button>
        </div>
      </article>
    );
  }

  // The stop button is beside the toggle and not inside it, because HTML doesn't allow a button
  // within a button. The second collapse button, under the text, spares the reader of a long
  // answer the way back to the header.
  return (
    <article ref={card} className="qv-committee-card" aria-label={model.displayName}>
      <div className="qv-committee-card-head">
        <button
          type="button"
          className="qv-committee-card-header"
          aria-expanded={isOpen}
          onClick={() => setChosen(!isOpen)}
        >
          {identity}
          {status === 'complete' && isBestAnswer && (
            <span className="qv-committee-best">{t('committee.vote.best')}</span>
          )}
          {status === 'streaming' && <span className="qv-committee-live-dot" />}
          <span className="qv-committee-status">
            <ResponseState response={props.response} />
          </span>
          {!isRunning && <AppIcon name={isOpen ? 'chevronUp' : 'chevronDown'} size={13} />}
        </button>
        {isRunning && (
          <TooltipIconButton
            label={t('committee.response.stop')}
            icon="stop"
            iconSize={12}
            onClick={() => useCommitteeStore.getState().stopResponse(sessionId, model.id)}
          />
        )}
      </div>
      {isOpen && (
        <div className="qv-committee-card-body">
          <CommitteeResponseBody variant="card" {...props} />
          {!isRunning && content && (
            <div className="qv-committee-card-actions">
              <CommitteeCopyButton text={content} />
              <button type="button" className="qv-committee-copy" onClick={collapse}>
                <AppIcon name="chevronsUp" size={13} />
                {t('committee.response.collapse')}
              </button>
            </div>
          )}
        </div>
      )}
    </article>
  );
});

/**
 * Pending and failed responses have no text here, as the body describes them. A complete one
 * without a token count shows nothing either.
 */
function ResponseState({ response }: { response: CommitteeResponse }) {
  const { t, locale } = useLocale();
  if (response.status === 'complete') return responseFigures(response, locale);
  if (response.status === 'streaming') return t('committee.response.streaming');
  return response.status === 'stopped' ? t('committee.response.stopped') : null;
}

/** Whether the provider has no key, so that a retry would fail again. */
function needsConfiguration({ status, errorMessage }: CommitteeResponse): boolean {
  // The failure is recognized by its message in English or Chinese, so changing that wording
  // elsewhere would bring the retry card back. "Provider not configured" matches in any letter
  // case; a null message is tested as empty text and doesn't match.
  return status === 'error' && /not configured|未配置|尚未配置/i.test(errorMessage ?? '');
}
