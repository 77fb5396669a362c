/*
 * Turns the dialog entry of the screen store into the matching component, so opening or closing a
 * dialog anywhere is a matter of setting that entry. There is one entry, hence one dialog at a
 * time. Deleting needs nothing but a confirmation and is handled here as well.
 */
import { useLocale } from '../../../../i18n/localeStore';
import { ConfirmDialog } from '../../../../kit/dialogs/ConfirmDialog';
import { useCommunityStore } from '../../communityStore';
import { type CommunityPost, closeCommunityDialog, useCommunityScreen } from '../communityScreen';
import { BlockedUsersDialog } from './BlockedUsersDialog';
import { EditPostDialog } from './EditPostDialog';
import { NewDiscussionDialog } from './NewDiscussionDialog';
import { ReportDialog } from './ReportDialog';

/** The Community's dialog, if one is open. */
export function CommunityDialogs() {
  const dialog = useCommunityScreen((state) => state.dialog);
  // When `dialog` is null the name is undefined, which lands in the default case.
  switch (dialog?.name) {
    case 'publish':
      return <NewDiscussionDialog initialSpaceId={dialog.spaceId} />;
    case 'edit':
      return <EditPostDialog {...dialog} />;
    case 'delete':
      return <DeleteDialog {...dialog} />;
    case 'report':
      return <ReportDialog {...dialog} />;
    case 'blocked':
      return <BlockedUsersDialog />;
    default:
      return null;
  }
}

function DeleteDialog(target: CommunityPost) {
  const { t } = useLocale();
  const { deleteDiscussion, deleteReply } = useCommunityStore.getState();
  // TypeScript narrows `target` through this constant, which is why `discussion_id` can be read
  // below.
  const isReply = target.kind === 'reply';
  return (
    <ConfirmDialog
      isOpen
      danger
      role="alertdialog"
      title={isReply ? t('community.delete.reply_title') : t('community.delete.discussion_title')}
      message={isReply ? t('community.delete.reply_body') : t('community.delete.discussion_body')}
      confirmLabel={t('common.delete')}
      cancelLabel={t('common.cancel')}
      onCancel={closeCommunityDialog}
      onConfirm={() => {
        // Closes without waiting for the deletion. `target` comes from the props of this render,
        // so it remains usable after the store's entry is gone.
        closeCommunityDialog();
        if (isReply) void deleteReply(target.post.discussion_id, target.post.id);
        else void deleteDiscussion(target.post.id);
      }}
    />
  );
}
