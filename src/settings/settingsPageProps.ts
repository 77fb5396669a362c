/** What every page of the settings gets. */
export interface SettingsPageProps {
  /** Scrolls to a section by itself only where that is hidden at first. */
  section?: string;
  onOpenFileLibrary: () => void;
  onOpenSubview: (subview: SettingsSubviewId) => void;
}

/** A page that stands in the place of another one until the reader goes back. */
export type SettingsSubviewId = 'shared-links';
