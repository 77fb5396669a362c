import { type FormEvent, useId, useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { Dialog } from '../../../kit/Dialog';
import { useCommunityStore } from '../communityStore';
import { type CommunityPost, closeCommunityDialog } from './communityScreen';
import { TITLE_MAX_LENGTH } from './NewDiscussionDialog';
import '../../screens/dialogs.css';
import './NewDiscussionDialog.css';

export function EditPostDialog(target: CommunityPost) {
  const { t } = useLocale();
  const titleId = useId();
  const [title, setTitle] = useState(target.kind === 'discussion' ? target.post.title : '');
  const [body, setBody] = useState(target.post.body);
  const [isSaving, setIsSaving] = useState(false);
  const isDiscussion = target.kind === 'discussion';

  async function save(event: FormEvent) {
    event.preventDefault();
    const form = event.currentTarget;
    setIsSaving(true);
    const { updateDiscussion, updateReply } = useCommunityStore.getState();
    const isSaved = isDiscussion
      ? await updateDiscussion(target.post.id, { title: title.trim(), body: body.trim() })
      : await updateReply(target.post.id, body);
    setIsSaving(false);
    // Whoever has left it meanwhile may be writing in the next one.
    if (isSaved && form.isConnected) closeCommunityDialog();
  }

  return (
    <Dialog
      labelledBy={titleId}
      width={500}
      className="qv-im-dialog qv-publish"
      holdsInput
      onClose={closeCommunityDialog}
    >
      <h2 id={titleId} className="qv-dialog-title">
        {t('community.edit.title')}
      </h2>
      <form onSubmit={save}>
        {isDiscussion && (
          <label className="qv-field-label">
            {t('community.publish.subject')}
            <input
              className="qv-field"
              dir="auto"
              value={title}
              maxLength={TITLE_MAX_LENGTH}
              onChange={(event) => setTitle(event.target.value)}
            />
          </label>
        )}
        <label className="qv-field-label">
          {isDiscussion ? t('community.publish.body') : t('community.action.reply')}
          <textarea
            className="qv-field"
            data-initial-focus
            rows={8}
            dir="auto"
            value={body}
            onChange={(event) => setBody(event.target.value)}
          />
        </label>
        <div className="qv-dialog-actions">
          <Button onClick={closeCommunityDialog}>{t('common.cancel')}</Button>
          <Button
            variant="primary"
            type="submit"
            busy={isSaving}
            disabled={isDiscussion ? !title.trim() : !body.trim()}
          >
            {t('common.save')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
