/*
 * Fills the shared confirm dialog with the texts for deleting a conversation. It's open for as
 * long as it's mounted, so the parent shows and hides it by rendering it or not, and deletes
 * nothing until `onConfirm` is called.
 */
import { truncateWithEllipsis } from '../../foundation/text/truncateWithEllipsis';
import { useLocale } from '../../i18n/localeStore';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';

/**
 * The limit passed for the title in the message, so that a long one doesn't swell the dialog.
 */
const SHOWN_TITLE_LENGTH = 40;

interface DeleteConversationDialogProps {
  title: string;
  onCancel: () => void;
  /** Called when the user confirms. Has to close the dialog and delete the conversation. */
  onConfirm: () => void;
}

/** Asks before a conversation is deleted. */
export function DeleteConversationDialog({ title, onCancel, onConfirm }: DeleteConversationDialogProps) {
  const { t } = useLocale();
  return (
    <ConfirmDialog
      isOpen
      role="alertdialog"
      titleId="qv-delete-conversation-title"
      className="qv-confirm-dialog"
      backdropClassName="qv-confirm-overlay"
      danger
      title={t('chat.menu.delete_confirm_title')}
      message={t('chat.menu.delete_confirm_body', { title: truncateWithEllipsis(title, SHOWN_TITLE_LENGTH) })}
      confirmLabel={t('chat.menu.delete')}
      cancelLabel={t('common.cancel')}
      onConfirm={onConfirm}
      onCancel={onCancel}
    />
  );
}
