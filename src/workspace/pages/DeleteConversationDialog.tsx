export interface DeleteConversationDialogProps {
  title: string;
  onCancel: () => void;
  /** The host hides the dialog and deletes the conversation. */
  onConfirm: () => void;
}

/** Asks before a conversation is deleted. */
export function DeleteConversationDialog(_props: DeleteConversationDialogProps): React.ReactNode {
  throw new Error('DeleteConversationDialog is not built yet');
}
