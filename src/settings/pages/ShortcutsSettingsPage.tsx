/*
 * Lists the keyboard shortcuts by category and lets the user change or reset them. The page keeps
 * a copy of the stored custom shortcuts, the id of the row that is recording and the last
 * conflict; the rows report back through callbacks. Changes and resets are written to the storage
 * first and then read back into the copy, which is what the rows display. Shortcuts that do
 * nothing in this window are left out, and Quick Ask has its own row because the desktop assigns
 * its keys.
 */
import { useId, useState } from 'react';
import { useMessagesAvailable } from '../../foundation/account/messagesAvailable';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { useEscapeKey } from '../../kit/useEscapeKey';
import {
  findShortcutConflicts,
  readCustomShortcuts,
  resetAllCustomShortcuts,
  resetCustomShortcut,
  saveCustomShortcut,
} from '../../shortcuts/customShortcuts';
import type { ShortcutKeys } from '../../shortcuts/shortcutKeys';
import { SHORTCUT_CATEGORIES, SHORTCUTS } from '../../shortcuts/shortcutRegistry';
import { SettingsSection } from '../blocks/SettingsSection';
import { QuickAskShortcutRow } from './QuickAskShortcutRow';
import { ShortcutRow } from './ShortcutRow';
import './ShortcutsSettingsPage.css';

export function ShortcutsSettingsPage() {
  const { t } = useLocale();
  const isOffered = useIsShortcutOffered();
  // The function itself is passed, so the storage is read for the first render and not for each
  // one. After that the copy follows the storage only if it is read again, as change and reset do.
  const [customShortcuts, setCustomShortcuts] = useState(readCustomShortcuts);
  // A single id, so at most one row records at a time. Starting on another row ends the recording
  // on the first.
  const [recordingId, setRecordingId] = useState<string | null>(null);
  /** The shortcut that was changed last, if others have the same keys. */
  const [conflict, setConflict] = useState<{ id: string; otherIds: string[] } | null>(null);

  function change(id: string, keys: ShortcutKeys) {
    // The shortcut's own id is passed too, so that the search can tell it from the others. The
    // result does not stop the save below: the user gets a warning and both shortcuts keep the
    // keys.
    const otherIds = findShortcutConflicts(keys, id);
    setConflict(otherIds.length > 0 ? { id, otherIds } : null);
    saveCustomShortcut(id, keys);
    setCustomShortcuts(readCustomShortcuts());
    setRecordingId(null);
  }
  // Takes the function that resets one shortcut or all of them. It has to run before the storage
  // is read, or the rows would keep showing the old keys.
  function reset(resetStored: () => void) {
    resetStored();
    setCustomShortcuts(readCustomShortcuts());
    setConflict(null);
  }

  return (
    <>
      <p className="settings-shortcuts-hint">{t('settings.shortcuts.edit_description')}</p>
      {SHORTCUT_CATEGORIES.map((category) => (
        <SettingsSection key={category.id} title={t(category.labelKey)}>
          {SHORTCUTS.filter((shortcut) => shortcut.category === category.id && isOffered(shortcut.id)).map(
            ({ id, labelKey, keys }) =>
              id === 'quick-ask' ? (
                <QuickAskShortcutRow key={id} />
              ) : (
                <ShortcutRow
                  key={id}
                  label={t(labelKey)}
                  keys={customShortcuts[id] ?? keys}
                  isCustomized={id in customShortcuts}
                  isRecording={id === recordingId}
                  conflictingIds={conflict?.id === id ? conflict.otherIds : []}
                  onRecord={() => {
                    setRecordingId(id);
                    // The warning belongs to the previous change and would be misleading while new
                    // keys are being recorded.
                    setConflict(null);
                  }}
                  onCancel={() => setRecordingId(null)}
                  onChange={(next) => change(id, next)}
                  onReset={() => reset(() => resetCustomShortcut(id))}
                />
              ),
          )}
        </SettingsSection>
      ))}
      <ResetAll onReset={() => reset(resetAllCustomShortcuts)} />
    </>
  );
}

/**
 * Resetting all shortcuts takes two steps: the first button only replaces itself with a question,
 * and the reset runs after the user has confirmed it.
 */
function ResetAll({ onReset }: { onReset: () => void }) {
  const { t } = useLocale();
  const [isAsked, setIsAsked] = useState(false);
  const questionId = useId();
  // Escape answers the question with no. The second argument ties this to the time in which the
  // question is shown.
  useEscapeKey(() => setIsAsked(false), isAsked);
  if (!isAsked) {
    return (
      <div className="settings-shortcuts-reset">
        <Button onClick={() => setIsAsked(true)}>{t('settings.shortcuts.reset_all')}</Button>
      </div>
    );
  }
  return (
    <div className="settings-shortcuts-reset">
      <p id={questionId}>{t('settings.shortcuts.reset_all_confirm')}</p>
      {/* This button gets the focus, so a screen reader has to read the question with it. */}
      <Button aria-describedby={questionId} onClick={() => setIsAsked(false)}>
        {t('settings.shortcuts.reset_all_cancel')}
      </Button>
      <Button
        variant="danger"
        onClick={() => {
          setIsAsked(false);
          onReset();
        }}
      >
        {t('settings.shortcuts.reset_all_yes')}
      </Button>
    </div>
  );
}

/** Returns a function that checks whether a shortcut does anything in this window. */
function useIsShortcutOffered() {
  const hasMessages = useMessagesAvailable();
  // Each condition gives either false or the ids to leave out, and flat() joins them into one
  // list. Without a desktop host and without messages it is quick-ask, nav-messages and
  // new-message; with both it is two times false, which equals no id.
  const missing = [!window.desktopBridge && 'quick-ask', !hasMessages && ['nav-messages', 'new-message']].flat();
  return (id: string) => !missing.includes(id);
}
