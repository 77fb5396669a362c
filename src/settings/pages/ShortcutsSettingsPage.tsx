export function ShortcutsSettingsPage() {
  return null;
}
