/*
 * Defines the pages of the settings with their icons, groups and search texts, and answers two
 * questions about them: which page a request means, and which pages the navigation lists for a
 * search. Both start from plain strings and lead to page ids, which are the keys of the page
 * table. The table is the single place where a page is registered, and its order is also the order
 * within each group of the navigation.
 */
import type { ComponentType } from 'react';
import { isWebBuild } from '../foundation/device/runtime';
import { type LabelKey, t } from '../i18n/translate';
import type { AppIconName } from '../kit/icons/AppIcon';
import { resolveSettingsPageRequest, type SettingsPageId } from '../places/openSettings';
import { DataSettingsPage } from './data/DataSettingsPage';
import { ModelsSettingsPage } from './models/ModelsSettingsPage';
import { AboutSettingsPage } from './pages/AboutSettingsPage';
import { AppearanceSettingsPage } from './pages/AppearanceSettingsPage';
import { GeneralSettingsPage } from './pages/GeneralSettingsPage';
import { PersonalizationSettingsPage } from './pages/PersonalizationSettingsPage';
import { PetSettingsPage } from './pages/PetSettingsPage';
import { ShortcutsSettingsPage } from './pages/ShortcutsSettingsPage';
import type { SettingsPageProps } from './settingsPageProps';
import { StorageSettingsPage } from './storage/StorageSettingsPage';

/**
 * An entry of the page table as a pair. Object.entries types its keys as plain strings, so the
 * result is cast to this.
 */
type SettingsPage = [id: SettingsPageId, entry: SettingsPageEntry];

interface SettingsPageEntry {
  /**
   * Each page can be given the same props. A component that takes none fits here too.
   */
  Page: ComponentType<SettingsPageProps>;
  icon: AppIconName;
  /** The colour of the tile behind the icon, in both themes. */
  color: string;
  /**
   * Has to be one of the groups below, so a page cannot end up in a group that the navigation does
   * not show.
   */
  group: (typeof SETTINGS_NAV_GROUPS)[number];
  /** Texts on the page by which the search finds it, in addition to its name. */
  searchKeys?: readonly LabelKey[];
  /** Set if only the desktop host can apply the page's settings. */
  isDesktopOnly?: true;
}

/**
 * The navigation shows the groups in this order, whatever the order of the pages in the table.
 */
const SETTINGS_NAV_GROUPS = ['personal', 'data', 'app'] as const;

/** In the order of the navigation. */
export const SETTINGS_PAGES: Record<SettingsPageId, SettingsPageEntry> = {
  general: {
    Page: GeneralSettingsPage,
    icon: 'setting-two',
    color: '#3787f0',
    group: 'personal',
    searchKeys: [
      'settings.general.profile',
      'settings.general.avatar',
      'settings.general.display_name',
      'settings.general.full_name',
      'settings.general.email',
      'settings.general.chat_behavior',
      'settings.general.show_timestamps',
      'settings.general.show_word_count',
      'settings.general.show_generation_stats',
      'settings.general.auto_scroll',
      'settings.general.auto_collapse',
      'settings.general.artifacts',
      'settings.general.spell_check',
      'settings.general.enable_notifications',
      'settings.general.notification_sound',
      'settings.general.startup',
    ],
  },
  appearance: {
    Page: AppearanceSettingsPage,
    icon: 'paint',
    color: '#2aa6c9',
    group: 'personal',
    searchKeys: [
      'settings.general.preferences',
      'settings.general.theme',
      'settings.general.sidebar_layout',
      'settings.general.ui_font',
      'settings.general.font_smoothing',
      'settings.general.font_size',
      'settings.general.compact_mode',
      'settings.general.language_title',
    ],
  },
  personalization: {
    Page: PersonalizationSettingsPage,
    icon: 'personal-collection',
    color: '#a15fce',
    group: 'personal',
    searchKeys: [
      'settings.personalization.about_you',
      'settings.personalization.work_role',
      'settings.personalization.about_note',
      'settings.general.system_prompt',
      'settings.personalization.memory',
      'settings.personalization.memory_enable',
    ],
  },
  models: {
    Page: ModelsSettingsPage,
    icon: 'neural',
    color: '#6467d9',
    group: 'data',
    isDesktopOnly: true,
    searchKeys: ['chat.input.plus.web_search'],
  },
  data: {
    Page: DataSettingsPage,
    icon: 'data-all',
    color: '#39a96b',
    group: 'data',
    searchKeys: [
      'settings.general.sync_title',
      'settings.general.sync_chats',
      'settings.general.sync_settings',
      'settings.general.privacy_title',
      'settings.general.error_reporting',
      'settings.general.analytics',
      'settings.data.shared_links',
      'settings.data.export_title',
      'settings.data.export_label',
    ],
  },
  storage: {
    Page: StorageSettingsPage,
    icon: 'cloud-storage',
    color: '#2998d6',
    group: 'data',
    searchKeys: ['settings.storage.manage_title'],
  },
  pet: {
    Page: PetSettingsPage,
    icon: 'bird',
    color: '#e67f3f',
    group: 'app',
    isDesktopOnly: true,
    searchKeys: [
      'settings.pet.section',
      'settings.pet.enabled',
      'settings.pet.activity',
      'settings.pet.size',
      'settings.pet.reset_position',
    ],
  },
  shortcuts: { Page: ShortcutsSettingsPage, icon: 'keyboard', color: '#6476b8', group: 'app' },
  about: {
    Page: AboutSettingsPage,
    icon: 'info',
    color: '#73808d',
    group: 'app',
    searchKeys: ['settings.about.legal', 'settings.about.terms_of_service', 'settings.about.privacy_policy'],
  },
};

/** Other names by which a page can be requested. */
const SETTINGS_PAGE_ALIASES = new Map<string, SettingsPageId>([
  ['memory', 'personalization'],
  ['system-prompt', 'personalization'],
  ['privacy', 'data'],
  ['shared-links', 'data'],
]);

/** Returns the page for a request, or General if there is none. */
export function normalizeSettingsPage(request: string): SettingsPageId {
  // Aliases are replaced first, so a request for "memory" is resolved as "personalization". Any
  // other request goes on unchanged. The lookup is exact, so "Memory" with a capital is not
  // recognized as an alias.
  return resolveSettingsPageRequest(SETTINGS_PAGE_ALIASES.get(request) ?? request);
}

/** Returns the groups of the navigation, with the pages that match the search. An empty search matches all of them. */
export function findSettingsPages(search: string) {
  // Spaces around the search are ignored, so a search of nothing but spaces counts as empty.
  const query = search.trim().toLowerCase();
  const isFound = ([id, { searchKeys = [] }]: SettingsPage) => {
    // The page's name is always searched, which is how a page without search texts, such as the
    // one for shortcuts, can still be found.
    const keys: LabelKey[] = [`settings.nav.${id}`, ...searchKeys];
    // The texts are translated at the time of the search, so the user finds pages by the words of
    // the current language and not by keys. Every string includes the empty string, which is why
    // an empty search matches every page.
    return keys.some((key) => t(key).toLowerCase().includes(query));
  };
  // Pages for the desktop are removed before the search, so in a web build neither the models page
  // nor the pet page can be found, even by its exact name.
  const pages = (Object.entries(SETTINGS_PAGES) as SettingsPage[])
    .filter(([, { isDesktopOnly }]) => !(isDesktopOnly && isWebBuild()))
    .filter(isFound);
  // The filter keeps the order of the table, and groups without a match are dropped so that no
  // heading stands alone. If a search matches just the about page, the result is a single group,
  // app, with that one id. The const assertion keeps the label key a literal type instead of
  // widening it to a string.
  return SETTINGS_NAV_GROUPS.map((group) => ({
    labelKey: `settings.nav.group_${group}` as const,
    pageIds: pages.filter(([, page]) => page.group === group).map(([id]) => id),
  })).filter(({ pageIds }) => pageIds.length > 0);
}
