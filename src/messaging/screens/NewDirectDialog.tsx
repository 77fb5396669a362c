/*
 * Asks for a handle and starts a direct conversation with its owner. Submitting cleans up the
 * handle and awaits the store's createDirect, whose result is either the id of the conversation to
 * open or falsy, which leaves the dialog open with a message. The store's dialog state, not this
 * component, decides whether the dialog is shown.
 */
import { type FormEvent, useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { useImStore } from '../imStore';
import { notFoundText } from './conversationTexts';
import { closeDialog, leaveDialogFor } from './messagesScreen';
import './dialogs.css';

export function NewDirectDialog() {
  const { t } = useLocale();
  const titleId = useId();
  const [handle, setHandle] = useState('');
  const [isStarting, setIsStarting] = useState(false);
  const [fault, setFault] = useState('');

  async function start(event: FormEvent) {
    event.preventDefault();
    const name = handle.trim().replace(/^@/, '');
    if (!name) return;
    setIsStarting(true);
    const conversationId = await useImStore.getState().createDirect(name);
    // Comes before the result is examined, so the button can be used again after a failed attempt
    // too.
    setIsStarting(false);
    if (!conversationId) return setFault(notFoundText());
    // The user may have cancelled during the wait. Naming the dialog along with the id lets a late
    // answer be dropped and not pull the user into a thread.
    leaveDialogFor('direct', conversationId);
  }

  return (
    <Dialog labelledBy={titleId} width={380} className="qv-im-dialog" onClose={closeDialog}>
      <form onSubmit={start}>
        <h2 id={titleId} className="qv-dialog-title">
          {t('messages.direct.new_title')}
        </h2>
        <p className="qv-dialog-message">{t('messages.direct.new_body')}</p>
        <label className="qv-field-label">
          {t('messages.direct.handle_label')}
          <input
            className="qv-field"
            data-initial-focus
            value={handle}
            spellCheck={false}
            autoComplete="off"
            placeholder={t('messages.direct.handle_placeholder')}
            aria-invalid={fault ? true : undefined}
            onChange={(event) => {
              setHandle(event.target.value);
              // The message was about the previous text, so it goes as soon as that is edited.
              setFault('');
            }}
          />
        </label>
        <p className="qv-field-error qv-im-fault" role="alert">
          {fault}
        </p>
        <div className="qv-dialog-actions">
          <Button onClick={closeDialog}>{t('common.cancel')}</Button>
          <Button type="submit" variant="primary" busy={isStarting} disabled={!handle.trim()}>
            {isStarting ? t('messages.direct.starting') : t('messages.direct.start')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
