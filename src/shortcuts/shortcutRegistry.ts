/*
 * Defines the shortcuts with their default keys and categories. `ALL_SHORTCUTS` is the full list,
 * from which the type `ShortcutId` is derived. `SHORTCUTS` is what remains at run time once the
 * build flag has decided about the messages entries, and `findShortcutById` searches only that.
 */
import { MESSAGING_ENABLED } from '../foundation/buildFlags';
import type { LabelKey } from '../i18n/translate';
import type { ShortcutKeys } from './shortcutKeys';

/**
 * More than a heading: `pressFromFrame` leaves out the shortcuts of the category 'conversation'.
 */
type ShortcutCategory = 'general' | 'navigation' | 'conversation';

interface Shortcut {
  /**
   * Also the property name under which the user's own keys are stored. After a rename, those keys
   * would no longer be found.
   */
  id: string;
  labelKey: LabelKey;
  category: ShortcutCategory;
  /** The default keys. The user may have chosen others, which `getShortcutKeys` returns. */
  keys: ShortcutKeys;
}

/**
 * `as const` keeps each id as a literal type, and `satisfies` checks the entries without widening
 * them to `string`.
 */
const ALL_SHORTCUTS = [
  { id: 'global-search', labelKey: 'shortcuts.global_search', category: 'general', keys: { mod: true, key: 'k' } },
  {
    id: 'new-conversation',
    labelKey: 'shortcuts.new_conversation',
    category: 'general',
    keys: { mod: true, key: 'n' },
  },
  { id: 'settings', labelKey: 'shortcuts.open_settings', category: 'general', keys: { mod: true, key: ',' } },
  {
    id: 'toggle-sidebar',
    labelKey: 'shortcuts.toggle_sidebar',
    category: 'navigation',
    keys: { mod: true, key: '\\' },
  },
  {
    id: 'toggle-info-panel',
    labelKey: 'shortcuts.toggle_info_panel',
    category: 'navigation',
    keys: { mod: true, key: 'i' },
  },
  { id: 'nav-chat', labelKey: 'shortcuts.nav_chat', category: 'navigation', keys: { mod: true, key: '1' } },
  { id: 'nav-messages', labelKey: 'shortcuts.nav_messages', category: 'navigation', keys: { mod: true, key: '2' } },
  {
    id: 'new-message',
    labelKey: 'shortcuts.new_message',
    category: 'navigation',
    keys: { mod: true, shift: true, key: 'm' },
  },
  { id: 'stop-streaming', labelKey: 'shortcuts.stop_streaming', category: 'conversation', keys: { key: 'Escape' } },
  {
    id: 'regenerate',
    labelKey: 'shortcuts.regenerate',
    category: 'conversation',
    keys: { mod: true, shift: true, key: 'r' },
  },
  {
    id: 'screenshot',
    labelKey: 'shortcuts.screenshot',
    category: 'conversation',
    keys: { mod: true, shift: true, key: 's' },
  },
  { id: 'quick-ask', labelKey: 'shortcuts.quick_ask', category: 'general', keys: { alt: true, key: ' ' } },
] as const satisfies readonly Shortcut[];

/**
 * Includes the messages ids even if the build flag removes their entries, so code may name them in
 * every build.
 */
export type ShortcutId = (typeof ALL_SHORTCUTS)[number]['id'];

/**
 * Typed as strings so that `includes` accepts the id of any shortcut, not just these two.
 */
const MESSAGES_SHORTCUTS: readonly string[] = ['nav-messages', 'new-message'];

/** Every keyboard shortcut of the main window, in the order of the settings page. */
export const SHORTCUTS: readonly Shortcut[] = ALL_SHORTCUTS.filter(
  ({ id }) => MESSAGING_ENABLED || !MESSAGES_SHORTCUTS.includes(id),
);

/**
 * The type doesn't check that this list is complete: a new category has to be added here by hand.
 */
export const SHORTCUT_CATEGORIES: readonly { id: ShortcutCategory; labelKey: LabelKey }[] = [
  { id: 'general', labelKey: 'settings.shortcuts.category_general' },
  { id: 'navigation', labelKey: 'settings.shortcuts.category_navigation' },
  { id: 'conversation', labelKey: 'settings.shortcuts.category_conversation' },
];

/**
 * With messaging off, 'nav-messages' gives undefined, and `getShortcutKeys` falls back to an empty
 * key unless the user has stored one.
 */
export function findShortcutById(id: string): Shortcut | undefined {
  return SHORTCUTS.find((shortcut) => shortcut.id === id);
}
