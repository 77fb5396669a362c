/*
 * Shows the settings in a panel on `document.body`, with the navigation, a movable border and one
 * page. The panel holds the page, the subview and, for a narrow window, which half is visible;
 * navigation and content only call back to change them. A new requested page overrides the user's
 * choice and drops the subview.
 */
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useAppSettingsStore } from '../foundation/appSettings/appSettingsStore';
import { useLocale } from '../i18n/localeStore';
import { announce } from '../kit/announce';
import { useModalFocus } from '../kit/dialogs/useModalFocus';
import { SidebarResizer } from '../kit/SidebarResizer';
import { readSidebarWidth } from '../kit/sidebarWidth';
import { useEscapeKey } from '../kit/useEscapeKey';
import type { SettingsPageId } from '../places/openSettings';
import { SettingsContent } from './SettingsContent';
import { SettingsNavigation } from './SettingsNavigation';
import type { SettingsSubviewId } from './settingsPageProps';
import { normalizeSettingsPage } from './settingsPages';
import './SettingsScreen.css';

export interface SettingsScreenProps {
  open: boolean;
  /** Called once the focus is in the settings. The page behind them can be made inert then, but not before. */
  onShown?: () => void;
  onClose: () => void;
  onOpenFileLibrary: () => void;
  initialPage: SettingsPageId;
  initialSection?: string;
}

export function SettingsScreen({ open, ...panel }: SettingsScreenProps) {
  return open && <SettingsPanel {...panel} />;
}

/** Covers the whole window. Closing it resets everything except the width of the navigation. */
function SettingsPanel(props: Omit<SettingsScreenProps, 'open'>) {
  const { onShown, onClose, onOpenFileLibrary, initialPage, initialSection } = props;
  const { t } = useLocale();
  const isFloating = useAppSettingsStore((state) => state.webSidebarLayout === 'floating');
  const [navigationWidth, setNavigationWidth] = useState(readSidebarWidth);
  const [pageId, setPageId] = useState(() => normalizeSettingsPage(initialPage));
  // A narrow window has space for either the navigation or a page.
  const [isPageOpen, setIsPageOpen] = useState(pageId !== 'general');

  const panel = useRef<HTMLElement>(null);
  useModalFocus(panel);
  // In a narrow window, the navigation and the page replace each other. The one that appears takes the focus.
  useEffect(() => {
    // Focus on a visible element of the panel is left alone. The half that was just hidden still
    // contains its focused element, so `contains` isn't enough and `checkVisibility` has to
    // decide.
    const focused = document.activeElement;
    if (panel.current?.contains(focused) && focused?.checkVisibility()) return;
    const target = isPageOpen ? '.settings-content-scroll' : '.settings-navigation-frame [aria-current]';
    panel.current?.querySelector<HTMLElement>(target)?.focus();
  }, [isPageOpen]);
  // Keep this below `useModalFocus`: effects run in the order they are written, and the caller may
  // only hear of it once the focus has moved.
  useEffect(() => onShown?.(), [onShown]);
  const [subview, setSubview] = useState<SettingsSubviewId | null>(null);
  // Depends on the requested page alone. After `models` and a click on About, another request for
  // `models` changes nothing, while `appearance` switches the page.
  useEffect(() => {
    const id = normalizeSettingsPage(initialPage);
    setPageId(id);
    setSubview(null);
    // A request for `general` leaves the visible half as it is, so a narrow window opens with the
    // navigation.
    if (id !== 'general') setIsPageOpen(true);
  }, [initialPage]);
  useEscapeKey(() => (subview ? setSubview(null) : onClose()));

  return createPortal(
    <section
      ref={panel}
      aria-label={t('settings.title')}
      className={isFloating ? 'settings-screen settings-screen-floating' : 'settings-screen'}
      data-shows={isPageOpen ? 'page' : 'navigation'}
      style={{ '--settings-navigation-width': `${navigationWidth}px` } as CSSProperties}
    >
      <SettingsNavigation
        pageId={pageId}
        onSelect={(id) => {
          setPageId(id);
          // An open subview would otherwise take the place of the page just chosen.
          setSubview(null);
          setIsPageOpen(true);
          announce(t(`settings.nav.${id}`));
        }}
        onClose={onClose}
      />
      <SidebarResizer width={navigationWidth} onResize={setNavigationWidth} />
      <SettingsContent
        key={pageId}
        pageId={pageId}
        section={initialSection}
        subview={subview}
        onSubview={setSubview}
        onOpenFileLibrary={() => {
          // The settings cover the window, so they close before the library opens.
          onClose();
          onOpenFileLibrary();
        }}
        onBack={() => (subview ? setSubview(null) : setIsPageOpen(false))}
        onClose={onClose}
      />
    </section>,
    document.body,
  );
}
