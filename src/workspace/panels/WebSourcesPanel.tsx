/*
 * Shows the sources and search queries of the reply whose id is in the store. The id leads to the
 * reply, and the reply to its sources, and the panel is open only while there are any. Closing it
 * means setting the id to null. An effect does the same when the sources disappear, so the store
 * doesn't keep pointing at a reply with nothing to show.
 */
import { useEffect, useMemo } from 'react';
import { useChatStore } from '../../chat/chatStore';
import type { WebSource } from '../../foundation/records/webSource';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { collectWebSources } from '../../render/blocks/sources/collectWebSources';
import { SiteFavicon } from '../../render/blocks/sources/SiteFavicon';
import { SidePanelBody } from './SidePanelBody';
import { SidePanelShell } from './SidePanelShell';
import './WebSourcesPanel.css';

const SOURCES_PANEL_WIDTH = 320;

/** Lists everything that the web searches of one reply found. */
export function WebSourcesPanel() {
  const { t } = useLocale();
  const messageId = useChatStore((state) => state.sourcesPanelMessageId);
  // Undefined when no panel was requested or the message is no longer in the conversation.
  const reply = useChatStore((state) =>
    messageId ? state.currentMessages().find(({ id }) => id === messageId) : undefined,
  );
  const { sources, queries } = useMemo(() => collectWebSources(reply ?? { contentBlocks: null }), [reply]);
  // Reads the store at the time of the click, without subscribing to it.
  const close = () => useChatStore.getState().setSourcesPanel(null);

  // The reply may have been deleted, or regenerated without a search.
  const isEmpty = messageId !== null && sources.length === 0;
  // Writes to the store after rendering, not during it. Setting the id to null makes `isEmpty`
  // false again, so this runs once and doesn't loop. If the id stayed, the panel would open by
  // itself as soon as the reply had sources again.
  useEffect(() => {
    if (isEmpty) useChatStore.getState().setSourcesPanel(null);
  }, [isEmpty]);

  const title = t('web_search.sources_panel_title');
  // Opening depends on the sources, not on the id, so the panel starts to close in the same render
  // in which they vanish, before the effect runs. The shell still shows the previous list while it
  // slides out.
  return (
    <SidePanelShell open={sources.length > 0} label={title} nominalWidth={SOURCES_PANEL_WIDTH} onOverlayDismiss={close}>
      <header className="qv-side-panel-header">
        <AppIcon name="globe" size={15} />
        <h2>{title}</h2>
        <span className="qv-web-sources-count">{sources.length}</span>
        <TooltipIconButton label={t('web_search.close_sources')} icon="close" onClick={close} />
      </header>
      <SidePanelBody className="qv-web-sources">
        {queries.length > 0 && (
          <p className="qv-web-sources-queries selectable">
            {t('web_search.searched_for')} {queries.map((query) => `“${query}”`).join(' · ')}
          </p>
        )}
        <ol>
          {sources.map((source, index) => (
            <li key={source.url}>
              <WebSourceRow source={source} index={index + 1} />
            </li>
          ))}
        </ol>
      </SidePanelBody>
    </SidePanelShell>
  );
}

/**
 * The index starts at 1. The link opens a new tab, which gets neither a reference to this window
 * nor the address of the referring page.
 */
function WebSourceRow({ source, index }: { source: WebSource; index: number }) {
  const { url, title, domain, faviconUrl, snippet } = source;
  return (
    <a className="qv-web-source" href={url} target="_blank" rel="noopener noreferrer">
      <span className="qv-web-source-site">
        <SiteFavicon domain={domain} faviconUrl={faviconUrl} size={14} />
        <span className="qv-truncate">{domain}</span>
        <span className="qv-web-source-index">{index}</span>
      </span>
      <span className="qv-web-source-title" dir="auto">
        {title}
      </span>
      {snippet && (
        <span className="qv-web-source-snippet" dir="auto">
          {snippet}
        </span>
      )}
    </a>
  );
}
