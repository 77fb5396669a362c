/*
 * Offers a button that saves a reply with its question as a note, provided that the build flag is
 * set and there is a note storage. The button goes from idle to saving to saved, and a failed save
 * returns it to idle for another try. Label, icon and click handler follow from this state, and
 * toasts report the outcome.
 */
import { useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import type { Message } from '../../foundation/records/message';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { useAppAreaStore } from '../../places/appAreaStore';
import { ActionTooltipButton } from './actions/ActionTooltipButton';
import { buildReplyNoteCapture } from './buildReplyNoteCapture';
import { type NoteStorage, noteStorage } from './noteStorage';

/** Saves a reply and its question as a note. */
export function SaveToNotesButton({ message }: { message: Message }) {
  const notes = noteStorage();
  return ADVANCED_WORKSPACE_ENABLED && notes ? <NotesButton message={message} notes={notes} /> : null;
}

/**
 * Takes the storage as a prop, so that it is known to exist here and a test can pass a mock.
 */
export function NotesButton({ message, notes }: { message: Message; notes: NoteStorage }) {
  const { t } = useLocale();
  const [state, setState] = useState<'idle' | 'saving' | 'saved'>('idle');

  async function save() {
    // Read at the click instead of subscribed to, so new messages don't render the button again.
    const capture = buildReplyNoteCapture(message, useChatStore.getState().messagesMap[message.conversationId] ?? []);
    if (!capture) return showToast(t('chat.action.save_to_notes_failed'), 'error');
    // Set before the await, since the button has no click handler in this state and a second click
    // can't start another capture.
    setState('saving');
    try {
      const { noteId, status } = await notes.captureMarkdownNote(capture);
      setState('saved');
      // A note that already exists counts as success too, and the toast can open it by its id.
      const text = status === 'existing' ? t('chat.action.already_saved_to_notes') : t('chat.action.saved_to_notes');
      showToast(text, 'success', { action: { label: t('chat.action.open_note'), onClick: () => openNote(noteId) } });
    } catch (error) {
      console.error('[chat] Notes capture unavailable', error);
      setState('idle');
      showToast(t('chat.action.save_to_notes_failed'), 'error');
    }
  }
  function openNote(noteId: string) {
    useAppAreaStore.getState().openWorkspace();
    useChatStore.getState().setChatView('notes');
    notes.openNote(noteId);
  }

  const looks = {
    idle: { label: t('chat.action.save_to_notes'), icon: 'notes' },
    saving: { label: t('chat.action.saving_to_notes'), icon: 'loading' },
    saved: { label: t('chat.action.saved_to_notes'), icon: 'check' },
  } as const;
  return (
    <ActionTooltipButton
      {...looks[state]}
      aria-disabled={state !== 'idle'}
      onClick={state === 'idle' ? save : undefined}
    />
  );
}
