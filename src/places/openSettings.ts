export const OPEN_SETTINGS_EVENT = 'quorvanel:open-settings';

const SETTINGS_PAGE_IDS = [
  'general',
  'appearance',
  'personalization',
  'models',
  'data',
  'storage',
  'pet',
  'shortcuts',
  'about',
] as const;

export type SettingsPageId = (typeof SETTINGS_PAGE_IDS)[number];

export interface SettingsPlace {
  page: SettingsPageId;
  /** The part of the page to scroll to. */
  section?: string;
}

/** Opens the settings from anywhere in the main window. */
export function openSettings(page: SettingsPageId = 'general', section?: string): void {
  window.dispatchEvent(new CustomEvent<SettingsPlace>(OPEN_SETTINGS_EVENT, { detail: { page, section } }));
}

export function resolveSettingsPageRequest(page: unknown): SettingsPageId {
  return SETTINGS_PAGE_IDS.find((id) => id === page) ?? 'general';
}
