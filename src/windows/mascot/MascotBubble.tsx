/*
 * Draws the question field and its button, and hands the question to the main window through the
 * bridge. The parent owns the text and the ref of the field, and only the status of sending is
 * kept here. Enter and the button both lead to `send`, which sets `sending` and then `idle` or
 * `error`. An error stays until the next edit or attempt, and the text stays with it.
 */
import { type KeyboardEvent, type RefObject, useState } from 'react';
import { questionOf } from '../../../common/mascotMessages';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useEscapeKey } from '../../kit/useEscapeKey';
import '../../composer/toolbar/SendButton.css';
import './MascotBubble.css';

/**
 * Limits the raw text, before `questionOf` is applied, in UTF-16 units: many emoji count as two.
 */
const MAX_LENGTH = 800;

interface MascotBubbleProps {
  /** Kept by the parent, so that an unsent question survives when the bubble closes. */
  text: string;
  field: RefObject<HTMLTextAreaElement | null>;
  onTextChange(text: string): void;
  onDismiss(): void;
  /** Called after the question was sent to the main window. */
  onSent(): void;
}

/** The mascot's speech bubble, with a field for one question to the main window. */
export function MascotBubble({ text, field, onTextChange, onDismiss, onSent }: MascotBubbleProps) {
  const { t } = useLocale();
  const [status, setStatus] = useState<'idle' | 'sending' | 'error'>('idle');
  // Decides whether anything can be sent, while the field goes on showing the raw text.
  const question = questionOf(text);
  useEscapeKey(onDismiss);

  async function send() {
    const bridge = window.desktopZibboAPI;
    // Enter gets here even while the button is disabled, so the button's conditions are checked
    // again. A second Enter during sending does nothing.
    if (!question || status === 'sending' || !bridge) return;
    setStatus('sending');
    // A rejected call counts as a failure, or the status would stay at `sending` and block the
    // next attempt.
    const { success } = await bridge.sendQuickAsk({ text: question }).catch(() => ({ success: false }));
    setStatus(success ? 'idle' : 'error');
    if (success) onSent();
  }

  function onKeyDown(event: KeyboardEvent) {
    // During composition, Enter accepts the input method's text, and with Shift it starts a new
    // line. Neither may send.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send();
  }

  return (
    <form
      className="pet-quick-ask"
      data-status={status}
      aria-label={t('desktop_zibbo.quick_ask.prompt')}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a new page.
        event.preventDefault();
        send();
      }}
    >
      <svg width="28" height="12" viewBox="0 0 22 11" preserveAspectRatio="none" aria-hidden>
        <path d="M0 11c5 0 7-2.5 9-7.5 1-2.5 3-2.5 4 0 2 5 4 7.5 9 7.5Z" fill="currentColor" />
      </svg>
      <p role={status === 'error' ? 'alert' : undefined}>
        {status === 'error' && <AppIcon name="error" size={12} />}
        {t(status === 'error' ? 'desktop_zibbo.quick_ask.error' : 'desktop_zibbo.quick_ask.prompt')}
      </p>
      <textarea
        ref={field}
        rows={1}
        dir="auto"
        maxLength={MAX_LENGTH}
        // Not disabled: the field would lose the focus, and the bubble would close before the user could read an error.
        readOnly={status === 'sending'}
        aria-label={t('desktop_zibbo.quick_ask.placeholder')}
        aria-invalid={status === 'error'}
        placeholder={t('desktop_zibbo.quick_ask.placeholder')}
        value={text}
        onChange={(event) => {
          setStatus('idle');
          onTextChange(event.target.value);
        }}
        onKeyDown={onKeyDown}
      />
      <button
        type="submit"
        className="qv-send-button"
        title={t('desktop_zibbo.quick_ask.send')}
        aria-label={t('desktop_zibbo.quick_ask.send')}
        disabled={!question || status === 'sending'}
      >
        {status === 'sending' ? (
          <AppIcon name="loading" size={15} className="qv-spin" />
        ) : (
          <AppIcon name="send" size={14} />
        )}
      </button>
    </form>
  );
}
