import { Fragment, type KeyboardEvent } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { useCommunityPlace } from '../../places/communityPlace';
import type { SidebarArea } from './sidebarAreas';
import './AreaTabs.css';

export const AREA_PANEL_ID = 'qv-sidebar-area-panel';

export const areaTabId = (area: SidebarArea) => `qv-sidebar-area-tab-${area.id}`;

interface AreaTabsProps {
  areas: readonly SidebarArea[];
  active: SidebarArea;
  onSwitch: (area: SidebarArea, source: 'pointer' | 'keyboard') => void;
}

export function AreaTabs({ areas, active, onSwitch }: AreaTabsProps) {
  const { t } = useLocale();

  function onKeyDown(event: KeyboardEvent) {
    const isRightToLeft = getComputedStyle(event.currentTarget).direction === 'rtl';
    const index = areas.indexOf(active);
    const target = {
      Home: 0,
      End: areas.length - 1,
      ArrowRight: index + (isRightToLeft ? -1 : 1),
      ArrowLeft: index + (isRightToLeft ? 1 : -1),
    }[event.key];
    if (target === undefined) return;
    event.preventDefault();
    const area = areas[target];
    if (area) onSwitch(area, 'keyboard');
  }

  return (
    <div role="tablist" aria-label={t('shell.area.label')} className="qv-area-tabs" onKeyDown={onKeyDown}>
      {areas.map((area, index) => (
        <Fragment key={area.id}>
          {index > 0 && <span className="qv-area-separator" />}
          <AreaTab area={area} isActive={area === active} onClick={() => onSwitch(area, 'pointer')} />
        </Fragment>
      ))}
    </div>
  );
}

function AreaTab({ area, isActive, onClick }: { area: SidebarArea; isActive: boolean; onClick: () => void }) {
  const { t } = useLocale();
  const unreadCount = useCommunityPlace((state) => (area.id === 'community' ? state.unreadCount : 0));
  const label = t(area.labelKey);
  const tooltip = useDelayedTooltip(label);
  return (
    <>
      <button
        {...tooltip.triggerProps}
        type="button"
        role="tab"
        id={areaTabId(area)}
        aria-label={unreadCount ? `${label}, ${t('community.inbox.unread_count', { count: unreadCount })}` : label}
        aria-selected={isActive}
        aria-controls={AREA_PANEL_ID}
        tabIndex={isActive ? 0 : -1}
        className="qv-area-tab"
        onClick={onClick}
      >
        <svg viewBox="0 0 48 48" fill="none" stroke="currentColor" strokeWidth="3" aria-hidden>
          {area.icon}
        </svg>
        {unreadCount > 0 && <span className="qv-area-badge">{unreadCount > 99 ? '99+' : unreadCount}</span>}
      </button>
      {tooltip.element}
    </>
  );
}
