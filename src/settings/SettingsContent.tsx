import { useEffect, useRef, useState } from 'react';
import { useLocale } from '../i18n/localeStore';
import { announce } from '../kit/announce';
import { useScrollingClass } from '../kit/lists/useScrollingClass';
import { TooltipIconButton } from '../kit/tooltips/TooltipIconButton';
import type { SettingsPageId } from '../places/openSettings';
import { SharedLinksManager } from './data/SharedLinksManager';
import type { SettingsSubviewId } from './settingsPageProps';
import { SETTINGS_PAGES } from './settingsPages';
import './SettingsContent.css';

interface SettingsContentProps {
  pageId: SettingsPageId;
  /** The `anchor` of the section to scroll to. */
  section?: string;
  /** Called to return to the navigation, in a narrow window. */
  onBack: () => void;
  onClose: () => void;
  onOpenFileLibrary: () => void;
  /** Replaces the page, if set. */
  subview: SettingsSubviewId | null;
  onSubview: (subview: SettingsSubviewId | null) => void;
}

/** One page with its title. Give each page its own `key`, so that it starts at the top. */
export function SettingsContent({
  pageId,
  section,
  onBack,
  onClose,
  onOpenFileLibrary,
  subview,
  onSubview,
}: SettingsContentProps) {
  const { t } = useLocale();
  const scroller = useScrollingClass<HTMLDivElement>();
  const [isScrolled, setIsScrolled] = useState(false);
  const { Page } = SETTINGS_PAGES[pageId];
  const title = t(subview === 'shared-links' ? 'settings.data.shared_links' : `settings.nav.${pageId}`);

  useEffect(() => {
    if (section === undefined) return;
    const frame = requestAnimationFrame(() => {
      scroller.current?.querySelector(`[data-section="${CSS.escape(section)}"]`)?.scrollIntoView();
    });
    return () => cancelAnimationFrame(frame);
  }, [section, scroller]);

  // The button that opened or closed the subview is gone, so the new content starts at its top, with the focus.
  const lastSubview = useRef(subview);
  useEffect(() => {
    if (subview === lastSubview.current) return;
    lastSubview.current = subview;
    scroller.current?.scrollTo(0, 0);
    // Screen readers only read it when it gets the focus.
    if (document.activeElement === scroller.current) announce(title);
    scroller.current?.focus();
  }, [subview, scroller, title]);

  return (
    <div className="settings-content" data-scrolled={isScrolled || undefined}>
      <header className="settings-narrow-header">
        <TooltipIconButton icon="arrowLeft" label={t('common.back')} onClick={onBack} />
        <h1 className="qv-truncate">{title}</h1>
        <TooltipIconButton icon="close" label={t('common.close')} onClick={onClose} />
      </header>
      <div
        ref={scroller}
        tabIndex={-1}
        className="settings-content-scroll scrollbar-autohide"
        onScroll={(event) => setIsScrolled(event.currentTarget.scrollTop > 2)}
      >
        <div className="settings-page">
          {subview === 'shared-links' ? (
            <SharedLinksManager onBack={() => onSubview(null)} />
          ) : (
            <>
              <h1 className="qv-page-title">{title}</h1>
              <Page section={section} onOpenFileLibrary={onOpenFileLibrary} onOpenSubview={onSubview} />
            </>
          )}
        </div>
      </div>
    </div>
  );
}
