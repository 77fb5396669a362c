/** The props of every settings page. */
export interface SettingsPageProps {
  /**
   * The requested section. It is scrolled into view automatically, so a page needs this only to show a hidden section.
   */
  section?: string;
  onOpenFileLibrary: () => void;
  onOpenSubview: (subview: SettingsSubviewId) => void;
}

/** A page that replaces another one until the user goes back. */
export type SettingsSubviewId = 'shared-links';
