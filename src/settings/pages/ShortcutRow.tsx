/*
 * Shows one shortcut with its keys and lets the user record new ones. The parent owns the state: a
 * click on the keys asks it to start recording, and it answers by setting isRecording. An effect
 * then listens on the window until a key press is reported as the new shortcut or the recording is
 * cancelled, and it stops listening when the parent sets isRecording back to false. The row stores
 * nothing itself, and conflicts with other shortcuts are handed to it for display.
 */
import { Fragment, useEffect, useEffectEvent, useRef } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { pressedKeys, type ShortcutKeys } from '../../shortcuts/shortcutKeys';
import { isMacPlatform, shortcutKeyParts } from '../../shortcuts/shortcutLabels';
import { findShortcutById } from '../../shortcuts/shortcutRegistry';
import './ShortcutRow.css';

/**
 * Pressing one of these does not end the recording, because a combination such as Ctrl+N begins
 * with a key press of Control alone. "OS" is an older name for the Meta key in some browsers.
 */
const MODIFIER_KEY_NAMES = ['Meta', 'Control', 'Alt', 'Shift', 'CapsLock', 'OS'];
/**
 * Keyboard users reach and press controls with these keys. As shortcuts without a modifier they would make the window
 * unusable.
 */
const CONTROL_KEY_NAMES = ['Tab', 'Enter', ' '];

interface ShortcutRowProps {
  label: string;
  keys: ShortcutKeys;
  isCustomized: boolean;
  /** While this is true, the next key press becomes the shortcut. */
  isRecording: boolean;
  /**
   * The shortcuts that have the same keys as this one. If it is empty, there is no warning.
   */
  conflictingIds: readonly string[];
  onRecord: () => void;
  onCancel: () => void;
  onChange: (keys: ShortcutKeys) => void;
  onReset: () => void;
}

export function ShortcutRow({
  label,
  keys,
  isCustomized,
  isRecording,
  conflictingIds,
  onRecord,
  onCancel,
  onChange,
  onReset,
}: ShortcutRowProps) {
  const { t } = useLocale();
  const row = useRef<HTMLDivElement>(null);
  // The parent may pass new functions with each render. As effect events they are always current,
  // without being dependencies that would remove and add the listeners again.
  const change = useEffectEvent(onChange);
  const cancel = useEffectEvent(onCancel);

  useEffect(() => {
    if (!isRecording) return;
    // One signal removes both listeners, so the cleanup cannot forget one of them.
    const recording = new AbortController();
    // Runs before anything else in the window can handle the keys.
    const listening = { capture: true, signal: recording.signal };
    window.addEventListener(
      'keydown',
      (event) => {
        // This comes before the check for ignored keys, so that no key press during the recording
        // reaches the page's other handlers or triggers a default action, such as Tab moving the
        // focus.
        event.preventDefault();
        event.stopPropagation();
        // The user may still hold the Enter key that started the recording.
        if (event.repeat || MODIFIER_KEY_NAMES.includes(event.key)) return;
        const pressed = pressedKeys(event);
        // Enter and Shift+Enter cancel the recording, while Enter with mod or Alt is accepted as a
        // shortcut. Escape cancels with any modifier, so it can never be recorded.
        const isForControls = CONTROL_KEY_NAMES.includes(event.key) && !pressed.mod && !pressed.alt;
        if (event.key === 'Escape' || isForControls) cancel();
        else change(pressed);
      },
      listening,
    );
    window.addEventListener(
      'mousedown',
      (event) => {
        // A press inside the row does not cancel, so its own buttons keep working during the
        // recording. A press elsewhere cancels and still does what it normally does, because the
        // event is not stopped.
        if (!row.current?.contains(event.target as Node)) cancel();
      },
      listening,
    );
    return () => recording.abort();
  }, [isRecording]);

  const keyParts = shortcutKeyParts(keys, isMacPlatform());
  const recordingText = t('settings.shortcuts.press_shortcut');
  const conflictingLabels = conflictingIds.map((id) => {
    // An id that is not in the registry, or has no label, is shown as it is instead of breaking
    // the warning.
    const labelKey = findShortcutById(id)?.labelKey;
    return labelKey ? t(labelKey) : id;
  });
  return (
    <div ref={row} className="settings-row settings-shortcut" data-customized={isCustomized || undefined}>
      <p className="settings-row-label settings-row-text">{label}</p>
      {isCustomized && (
        <TooltipIconButton
          icon="reset"
          iconSize={14}
          label={t('settings.shortcuts.reset_to_default')}
          onClick={onReset}
        />
      )}
      <TooltipIconButton
        className="settings-shortcut-keys"
        label={t('settings.shortcuts.click_to_edit')}
        aria-label={`${label}: ${isRecording ? recordingText : keyParts.join(' ')}`}
        onClick={onRecord}
      >
        {isRecording ? (
          <span className="settings-shortcut-recording">{recordingText}</span>
        ) : (
          keyParts.map((part) => (
            // The space separates the words of the accessible name.
            <Fragment key={part}>
              <kbd>{part}</kbd>{' '}
            </Fragment>
          ))
        )}
      </TooltipIconButton>
      {conflictingLabels.length > 0 && (
        <p role="status" className="settings-shortcut-conflict">
          <AppIcon name="warning" size={13} />
          {t('settings.shortcuts.conflict_warning', { action: conflictingLabels.join(', ') })}
        </p>
      )}
    </div>
  );
}
