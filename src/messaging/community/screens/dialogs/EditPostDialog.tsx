/*
 * Edits a discussion or a reply in one form, with a title field for discussions only. The text is
 * copied into local state when the form mounts and reaches the community store on saving.
 */
import { useState } from 'react';
import { useLocale } from '../../../../i18n/localeStore';
import { FormDialog } from '../../../../kit/dialogs/FormDialog';
import { useCommunityStore } from '../../communityStore';
import { type CommunityPost, closeCommunityDialog, watchCommunityDialog } from '../communityScreen';
import { TITLE_MAX_LENGTH } from './NewDiscussionDialog';

export function EditPostDialog(target: CommunityPost) {
  const { t } = useLocale();
  // The initial values are read once, so an update of the post in the store doesn't overwrite what
  // is being typed.
  const [title, setTitle] = useState(target.kind === 'discussion' ? target.post.title : '');
  const [body, setBody] = useState(target.post.body);
  const isDiscussion = target.kind === 'discussion';

  function save() {
    const { updateDiscussion, updateReply } = useCommunityStore.getState();
    // Has to be taken before the request, while this dialog is the open one. The store can then
    // ask whether it still is, even if another edit has been opened since.
    const isOpen = watchCommunityDialog();
    // A reply is sent as typed. A discussion is trimmed, so a title of ' Salt ' is saved as
    // 'Salt'. Both return the store's promise to the form.
    if (!isDiscussion) return updateReply(target.post.id, body, isOpen);
    return updateDiscussion(target.post.id, { title: title.trim(), body: body.trim() }, isOpen);
  }

  // What may not be blank differs: the title for a discussion, whose body can be left empty, and
  // the body for a reply.
  return (
    <FormDialog
      title={t('community.edit.title')}
      submitLabel={t('common.save')}
      canSubmit={(isDiscussion ? title : body).trim() !== ''}
      onSubmit={save}
      width={500}
      onClose={closeCommunityDialog}
    >
      {isDiscussion && (
        <label>
          <span className="qv-field-label">{t('community.publish.subject')}</span>
          <input
            className="qv-field"
            dir="auto"
            value={title}
            maxLength={TITLE_MAX_LENGTH}
            onChange={(event) => setTitle(event.target.value)}
          />
        </label>
      )}
      <label>
        <span className="qv-field-label">
          {isDiscussion ? t('community.publish.body') : t('community.action.reply')}
        </span>
        <textarea
          className="qv-field"
          data-initial-focus
          rows={8}
          dir="auto"
          value={body}
          onChange={(event) => setBody(event.target.value)}
        />
      </label>
    </FormDialog>
  );
}
