import { useMemo } from 'react';
import type { Message } from '../../../foundation/records/message';
import { useLocale } from '../../../i18n/localeStore';
import { useDelayedTooltip } from '../../../kit/tooltips/useDelayedTooltip';
import { collectWebSources } from './collectWebSources';
import { SiteFavicon } from './SiteFavicon';
import { sourceCountText } from './sourceCountText';
import { useSourcesPanel } from './useSourcesPanel';
import './SourcesPill.css';

const SHOWN_ICONS = 3;

/** Shows below a reply how many sources it has, and opens the list of them. */
export function SourcesPill({ message }: { message: Message }) {
  const { t } = useLocale();
  const { sources } = useMemo(() => collectWebSources(message), [message]);
  const panel = useSourcesPanel(message.id);
  const tooltip = useDelayedTooltip(t('web_search.view_sources'));
  if (sources.length === 0) return null;

  return (
    <>
      <button
        type="button"
        className="qv-sources-pill"
        data-side-panel-exempt
        aria-expanded={panel.isOpen}
        onClick={panel.toggle}
        {...tooltip.triggerProps}
      >
        <span className="qv-sources-pill-icons">
          {sources.slice(0, SHOWN_ICONS).map(({ url, domain, faviconUrl }) => (
            <SiteFavicon key={url} domain={domain} faviconUrl={faviconUrl} style={{ borderRadius: '50%' }} />
          ))}
        </span>
        {sourceCountText(sources.length)}
      </button>
      {tooltip.element}
    </>
  );
}
