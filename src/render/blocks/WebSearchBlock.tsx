/*
 * Shows a web search in one of two forms, chosen anew on each render. A running search lists its
 * queries and sources as they arrive, under a header with the elapsed time. A search that has
 * ended or failed takes a single line, which is a button only when there are sources to open. The
 * forms are separate components, so each calls just the hooks it needs, and the timer goes away
 * with the running form.
 */
import { memo } from 'react';
import type { WebSearchContentBlock } from '../../foundation/records/contentBlock';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { formatElapsed } from './formatElapsed';
import { RunningTime } from './RunningTime';
import { SiteFavicon } from './sources/SiteFavicon';
import { sourceCountText } from './sources/sourceCountText';
import { useSourcesPanel } from './sources/useSourcesPanel';
import { useRunningTime } from './useRunningTime';
import './replySteps.css';
import './WebSearchBlock.css';

interface WebSearchBlockProps {
  block: WebSearchContentBlock;
  /** Whether the reply is being written now. */
  isStreaming: boolean;
  messageId?: string;
}

/** Shows what a running search finds. Afterwards it is a single line that opens the sources of the reply. */
export const WebSearchBlock = memo(function WebSearchBlock({ block, isStreaming, messageId }: WebSearchBlockProps) {
  // Both conditions count: if the reply ends while the status is still "searching", the block is
  // shown as finished instead of running on forever.
  return block.status === 'searching' && isStreaming ? (
    <RunningSearch block={block} />
  ) : (
    <FinishedSearch block={block} messageId={messageId} />
  );
});

function RunningSearch({ block: { queries, sources } }: { block: WebSearchContentBlock }) {
  const { t } = useLocale();
  // Can be constantly `true`, because this component is mounted only while the search runs.
  const elapsedMs = useRunningTime(true);
  // Sources are keyed by URL, so a URL may occur only once among them. Until the first query or
  // source arrives, three grey rows fill the space.
  return (
    <div>
      <div className="qv-reply-step">
        <AppIcon name="globe" size={14} className="qv-web-search-globe" />
        <span className="shimmer qv-reply-step-live">{t('web_search.searching')}</span>
        <RunningTime elapsedMs={elapsedMs} />
      </div>
      <div className="qv-web-search-findings">
        <div>
          {queries.map((query, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: queries are only added at the end, and may repeat
            <div key={index} className="qv-web-search-row">
              <AppIcon name="search" size={14} />
              <span className="qv-truncate">“{query}”</span>
            </div>
          ))}
          {sources.map((source) => (
            <div key={source.url} className="qv-web-search-row">
              <SiteFavicon domain={source.domain} faviconUrl={source.faviconUrl} />
              <span className="qv-truncate qv-web-search-title" dir="auto">
                {source.title}
              </span>
              <span className="qv-web-search-domain">{source.domain}</span>
            </div>
          ))}
          {queries.length + sources.length === 0 &&
            ['70%', '55%', '40%'].map((width) => (
              <div key={width} className="qv-web-search-row">
                <span className="qv-skeleton" style={{ width: 16, height: 16 }} />
                <span className="qv-skeleton" style={{ width, height: 10 }} />
              </div>
            ))}
        </div>
      </div>
    </div>
  );
}

function FinishedSearch({ block, messageId }: Omit<WebSearchBlockProps, 'isStreaming'>) {
  const { t } = useLocale();
  // Called even without a `messageId`, since hooks can't be conditional. `canOpen` keeps the panel
  // from being opened in that case.
  const panel = useSourcesPanel(messageId);
  const { status, sources, durationMs, errorMessage } = block;
  const hasFailed = status === 'error';
  // A failed search doesn't open, even if it found sources before the failure.
  const canOpen = !hasFailed && sources.length > 0 && messageId !== undefined;
  // The error message comes first. A failed search never has `canOpen`, so without a message it
  // doesn't promise sources either.
  const tooltip = useDelayedTooltip((hasFailed && errorMessage) || (canOpen ? t('web_search.view_sources') : ''));

  // Facts that don't apply are `false` and are filtered out before joining, so no separator is
  // left over. Without sources and with a duration of 4200 ms, the label and "4.2s" remain.
  const facts = [
    t('web_search.searched_web'),
    sources.length > 0 && sourceCountText(sources.length),
    durationMs > 0 && formatElapsed(durationMs),
  ];
  const content = (
    <>
      <AppIcon name="globe" size={14} />
      <span className="qv-truncate">
        {hasFailed ? t('web_search.failed_quiet') : facts.filter(Boolean).join(' · ')}
      </span>
    </>
  );

  // Both forms carry the tooltip's triggers: a failed search isn't a button, but its error message
  // must still be reachable.
  return (
    <>
      {canOpen ? (
        <button
          type="button"
          className="qv-reply-step"
          data-side-panel-exempt
          aria-expanded={panel.isOpen}
          onClick={panel.toggle}
          {...tooltip.triggerProps}
        >
          {content}
          <AppIcon name="chevronRight" size={13} />
        </button>
      ) : (
        <div className="qv-reply-step" {...tooltip.triggerProps}>
          {content}
        </div>
      )}
      {tooltip.element}
    </>
  );
}
