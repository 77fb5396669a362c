/*
 * Defines the app's settings, with a default, a scope and a validity check for each. The schema is
 * the single source: the key list, the defaults and the `AppSettings` type are derived from it, so
 * a new entry there reaches all three. `filterValidSettings` applies the checks to objects of
 * unknown origin. The constants are evaluated from top to bottom, so the lists and limits have to
 * stand above the schema, while the helper functions are hoisted and can stand below.
 */
import { DEFAULT_MASCOT_SIZE, isDesktopZibboSize } from '../../../common/mascotMessages';

export const FONT_SIZE_MIN = 12;
export const FONT_SIZE_MAX = 20;
/** In UTF-16 units, like the next one. */
export const SYSTEM_PROMPT_MAX_LENGTH = 8000;
export const ABOUT_NOTE_MAX_LENGTH = 600;

export const ABOUT_WORK_ROLES = [
  'student',
  'educator',
  'engineer',
  'designer',
  'product',
  'researcher',
  'founder',
  'other',
] as const;
export type AboutWorkRole = (typeof ABOUT_WORK_ROLES)[number];

export const NOTE_EDITING_MODES = ['live-preview', 'source'] as const;
export const NOTE_CONTENT_WIDTHS = ['full', 'readable'] as const;
export const isNoteEditingMode = isOneOf(NOTE_EDITING_MODES);
export const isNoteContentWidth = isOneOf(NOTE_CONTENT_WIDTHS);

/**
 * "synced" settings belong to the account and reach its other devices. "local" ones belong to this device and apply to
 * all its accounts.
 */
type SettingScope = 'synced' | 'local';

/**
 * `isValid` takes an unknown value and narrows it, so it has to cope with input of every type.
 */
interface SettingDefinition<Value> {
  defaultValue: Value;
  scope: SettingScope;
  isValid(value: unknown): value is Value;
}

/** All settings. `SETTING_KEYS` has the same order. */
export const APP_SETTINGS_SCHEMA = {
  showTimestamps: toggle(false, 'synced'),
  autoScrollToBottom: toggle(true, 'synced'),
  showWordCount: toggle(false, 'synced'),
  showGenerationStats: toggle(false, 'synced'),
  autoCollapseLongReplies: toggle(true, 'synced'),
  artifactsEnabled: toggle(true, 'synced'),
  enableSpellCheck: toggle(true, 'synced'),
  fontSize: define(16, 'synced', isFontSize),
  compactMode: toggle(true, 'synced'),
  theme: define('system', 'synced', isOneOf(['light', 'dark', 'system'])),
  uiFont: define('google-sans', 'synced', isOneOf(['system', 'lato', 'google-sans'])),
  fontSmoothing: toggle(false, 'synced'),
  webReadingWidth: define('standard', 'local', isOneOf(['narrow', 'standard', 'wide'])),
  webSidebarLayout: define('floating', 'synced', isOneOf(['attached', 'floating'])),
  noteEditingMode: define('live-preview', 'local', isNoteEditingMode),
  noteContentWidth: define('readable', 'local', isNoteContentWidth),
  desktopPetEnabled: toggle(true, 'local'),
  desktopPetActivityEnabled: toggle(true, 'local'),
  desktopPetSize: define(DEFAULT_MASCOT_SIZE, 'local', isDesktopZibboSize),
  launchAtLogin: toggle(false, 'local'),
  notificationsEnabled: toggle(true, 'local'),
  notificationSound: toggle(true, 'local'),
  memoryEnabled: toggle(true, 'synced'),
  systemPrompt: define('', 'synced', isTextUpTo(SYSTEM_PROMPT_MAX_LENGTH)),
  aboutWorkRole: define('', 'synced', isOneOf(['', ...ABOUT_WORK_ROLES])),
  aboutNote: define('', 'synced', isTextUpTo(ABOUT_NOTE_MAX_LENGTH)),
  anonymousErrorReporting: toggle(true, 'synced'),
  anonymousAnalytics: toggle(true, 'synced'),
  settingsSyncEnabled: toggle(true, 'local'),
  cloudSyncEnabled: toggle(true, 'local'),
};

export type SettingKey = keyof typeof APP_SETTINGS_SCHEMA;

/**
 * Infers each value type from its definition: `fontSize` becomes `number`, and `theme` becomes
 * `'light' | 'dark' | 'system'`.
 */
export type AppSettings = {
  [Key in SettingKey]: (typeof APP_SETTINGS_SCHEMA)[Key] extends SettingDefinition<infer Value> ? Value : never;
};

/**
 * The cast is needed because `Object.keys` is typed as `string[]`.
 */
export const SETTING_KEYS = Object.keys(APP_SETTINGS_SCHEMA) as SettingKey[];

export const DEFAULT_APP_SETTINGS = Object.fromEntries(
  SETTING_KEYS.map((key) => [key, APP_SETTINGS_SCHEMA[key].defaultValue]),
) as AppSettings;

export function isSettingKey(key: string): key is SettingKey {
  // Looks at own properties only; with `in`, inherited names such as `toString` would count as
  // settings.
  return Object.hasOwn(APP_SETTINGS_SCHEMA, key);
}

export function isSyncedSetting(key: SettingKey): boolean {
  return APP_SETTINGS_SCHEMA[key].scope === 'synced';
}

/** Returns the settings of an object that this version has, if their values are valid. Everything else is dropped. */
export function filterValidSettings(values: Record<string, unknown>): Partial<AppSettings> {
  // Goes through the known keys, not those of the input, which drops unknown ones. For example, `{
  // fontSize: 30, theme: 'dark', other: 1 }` gives `{ theme: 'dark' }`: 30 is above the maximum,
  // and no default takes its place.
  const valid = SETTING_KEYS.filter(
    (key) => Object.hasOwn(values, key) && APP_SETTINGS_SCHEMA[key].isValid(values[key]),
  );
  return Object.fromEntries(valid.map((key) => [key, values[key]]));
}

/**
 * `NoInfer` leaves it to `isValid` to determine `Value`. Without it, a default outside the choices
 * could widen the type instead of causing a compile error.
 */
function define<Value>(
  defaultValue: NoInfer<Value>,
  scope: SettingScope,
  isValid: (value: unknown) => value is Value,
): SettingDefinition<Value> {
  return { defaultValue, scope, isValid };
}

function toggle(defaultValue: boolean, scope: SettingScope): SettingDefinition<boolean> {
  return define(defaultValue, scope, (value) => typeof value === 'boolean');
}

/**
 * The `const` type parameter keeps the literal types of an inline list, so callers needn't write
 * `as const`. The cast in the check only satisfies the compiler: `includes` compares strictly, so
 * a value that isn't a string returns false.
 */
function isOneOf<const Value extends string>(choices: readonly Value[]) {
  return (value: unknown): value is Value => choices.includes(value as Value);
}

function isTextUpTo(maxLength: number) {
  // The limit is inclusive: with 600, a text of 600 units passes and one of 601 fails.
  return (value: unknown): value is string => typeof value === 'string' && value.length <= maxLength;
}

function isFontSize(value: unknown): value is number {
  // Both bounds are valid, so 12 and 20 pass, as do fractions such as 12.5. `NaN` fails, because
  // its comparisons are false.
  return typeof value === 'number' && value >= FONT_SIZE_MIN && value <= FONT_SIZE_MAX;
}
