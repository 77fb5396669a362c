/*
 * Lists the settings pages in groups, with a search field that narrows them down. The search text
 * is the only state of its own: the groups are worked out from it on each render, and an effect
 * speaks the same matches. The open page comes in as a prop, and a click on a row only reports its
 * id, so the caller decides what is shown.
 */
import { type CSSProperties, useEffect, useState } from 'react';
import { useLocale } from '../i18n/localeStore';
import { t } from '../i18n/translate';
import { announceAfterTyping } from '../kit/announce';
import { AppIcon } from '../kit/icons/AppIcon';
import { useScrollingClass } from '../kit/lists/useScrollingClass';
import { SearchField } from '../kit/SearchField';
import { TooltipIconButton } from '../kit/tooltips/TooltipIconButton';
import type { SettingsPageId } from '../places/openSettings';
import { findSettingsPages, SETTINGS_PAGES } from './settingsPages';
import './SettingsNavigation.css';

interface SettingsNavigationProps {
  pageId: SettingsPageId;
  onSelect: (pageId: SettingsPageId) => void;
  onClose: () => void;
}

export function SettingsNavigation({ pageId, onSelect, onClose }: SettingsNavigationProps) {
  const { t } = useLocale();
  const [search, setSearch] = useState('');
  const scroller = useScrollingClass<HTMLElement>();
  const groups = findSettingsPages(search);
  useSpokenResults(search);

  return (
    <div className="settings-navigation-frame">
      <nav
        ref={scroller}
        // Gets the focus at first, so that no row looks selected by the keyboard.
        tabIndex={-1}
        data-initial-focus
        aria-label={t('settings.title')}
        className="settings-navigation scrollbar-autohide"
      >
        <header className="settings-narrow-header">
          <h1 className="qv-truncate">{t('settings.title')}</h1>
          <TooltipIconButton icon="close" label={t('common.close')} onClick={onClose} />
        </header>
        <button type="button" className="qv-nav-row settings-nav-row settings-nav-back" onClick={onClose}>
          <AppIcon name="arrowLeft" />
          <span className="qv-truncate">{t('settings.back_to_app')}</span>
        </button>
        <SearchField
          className="settings-nav-search"
          placeholder={t('settings.search_placeholder')}
          value={search}
          onChange={setSearch}
          onKeyDown={(event) => {
            // The settings also close on Escape, so the key is taken here only while there is text
            // to clear. With an empty field it passes through and closes them.
            if (event.key !== 'Escape' || search === '') return;
            event.preventDefault();
            setSearch('');
          }}
        />
        {groups.map(({ labelKey, pageIds }) => (
          <section key={labelKey} aria-label={t(labelKey)} className="settings-nav-group">
            <h2 className="qv-group-title">{t(labelKey)}</h2>
            {pageIds.map((id) => (
              <SettingsNavRow key={id} id={id} isCurrent={id === pageId} onSelect={onSelect} />
            ))}
          </section>
        ))}
        {groups.length === 0 && <p className="settings-nav-empty">{t('settings.search_empty')}</p>}
      </nav>
    </div>
  );
}

/** Lets a screen reader say what the search has found. */
function useSpokenResults(search: string): void {
  // What `announceAfterTyping` returns is handed to React as the cleanup of the effect, so it
  // belongs to one search text and is done with when the next one comes.
  useEffect(() => {
    // Spaces alone don't count as a search, so nothing is spoken for them.
    if (search.trim() === '') return;
    // This is the imported `t`, not the one from `useLocale`. The effect depends on the search
    // text alone, so a change of language doesn't make it speak again.
    const names = findSettingsPages(search).flatMap(({ pageIds }) => pageIds.map((id) => t(`settings.nav.${id}`)));
    return announceAfterTyping(names.join(', ') || t('settings.search_empty'));
  }, [search]);
}

interface SettingsNavRowProps {
  id: SettingsPageId;
  isCurrent: boolean;
  onSelect: (pageId: SettingsPageId) => void;
}

/**
 * `aria-current` is more than a hint for screen readers: in a narrow window, SettingsScreen looks
 * for it to focus this row when the navigation comes back.
 */
function SettingsNavRow({ id, isCurrent, onSelect }: SettingsNavRowProps) {
  const { t } = useLocale();
  const { icon, color } = SETTINGS_PAGES[id];
  return (
    <button
      type="button"
      aria-current={isCurrent ? 'page' : undefined}
      className="qv-nav-row settings-nav-row"
      onClick={() => onSelect(id)}
    >
      <span className="settings-nav-tile" style={{ '--settings-tile-color': color } as CSSProperties}>
        <AppIcon name={icon} size={13} />
      </span>
      <span className="qv-truncate">{t(`settings.nav.${id}`)}</span>
    </button>
  );
}
