/*
 * Shows one answer as a column with a header, a scrolling body and a footer for copying and
 * figures. Unlike the card it has no open state: everything shown follows from the response and
 * isBestAnswer. The body is shared with the card through CommitteeResponseBody, and the header
 * alone tells the user about the status.
 */
import { memo } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { isRunningResponse } from '../committeeState';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeCopyButton } from './CommitteeCopyButton';
import { CommitteeResponseBody, type CommitteeResponseProps } from './CommitteeResponseBody';
import { responseFigures } from './responseFigures';

/**
 * In milliseconds, passed to the copy button as noticeMs.
 */
const COPIED_MS = 2000;

/** One model's answer in a column beside the others. Memoized: renders only when this answer changes. */
export const CommitteeResponseColumn = memo(function CommitteeResponseColumn({
  isBestAnswer,
  ...props
}: CommitteeResponseProps) {
  const { t, locale } = useLocale();
  const { model, status, content, sessionId } = props.response;
  const isRunning = isRunningResponse(props.response);
  // A complete answer has a footer even if it is empty, but a stopped or failed one needs some
  // text to copy. For example, an error with the content '' gets none, and an error after "Half"
  // gets one.
  const hasFooter = status === 'complete' || (!isRunning && content !== '');
  // For the best answer, the badge takes the visible place of the status, which remains in the DOM
  // for screen readers. The cast to three statuses relies on isRunningResponse being true for
  // 'pending' and 'streaming', as the label is rendered only when it is false.
  return (
    <article className="qv-committee-column" aria-label={model.displayName}>
      <header className="qv-committee-column-header">
        <ProviderIcon provider={model.provider} className={isRunning ? 'committee-model-logo-active' : undefined} />
        <span className="qv-committee-model qv-truncate">{model.displayName}</span>
        {status === 'streaming' && <span className="qv-committee-live-dot" />}
        {isRunning && (
          <Button
            variant="quiet"
            size="small"
            className="qv-committee-stop"
            onClick={() => useCommitteeStore.getState().stopResponse(sessionId, model.id)}
          >
            {t('committee.response.stop')}
          </Button>
        )}
        {status === 'complete' && isBestAnswer && <span className="qv-committee-best">{t('committee.vote.best')}</span>}
        {!isRunning && (
          <span
            className={
              status === 'complete' && isBestAnswer
                ? 'qv-visually-hidden'
                : `qv-committee-status${status === 'error' ? ' is-failed' : ''}`
            }
          >
            {t(`committee.response.${status as 'complete' | 'error' | 'stopped'}`)}
          </span>
        )}
      </header>
      <div className="qv-committee-column-body scrollbar-autohide">
        <CommitteeResponseBody variant="column" {...props} />
      </div>
      {hasFooter && (
        <footer className="qv-committee-column-footer">
          <CommitteeCopyButton text={content} noticeMs={COPIED_MS} />
          <span>{responseFigures(props.response, locale)}</span>
        </footer>
      )}
    </article>
  );
});
