import { type FormEvent, useId, useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/AppIcon';
import { Button } from '../../../kit/Button';
import { Dialog } from '../../../kit/Dialog';
import { MenuSelect } from '../../MenuSelect';
import { useCommunityStore } from '../communityStore';
import { ChooseSharedMessages, sharedChatOf } from './ChooseSharedMessages';
import { closeCommunityDialog, useCommunityScreen } from './communityScreen';
import '../../screens/dialogs.css';
import './NewDiscussionDialog.css';

export const TITLE_MAX_LENGTH = 200;
const EVERYWHERE = '';

export function NewDiscussionDialog({ initialSpaceId }: { initialSpaceId: string | null }) {
  const { t } = useLocale();
  const titleId = useId();
  const joined = useCommunityStore((state) => state.spaceLists.joined.items);
  const spaces = useCommunityStore((state) => state.spaces);
  const [spaceId, setSpaceId] = useState(initialSpaceId ?? joined[0]?.id ?? EVERYWHERE);
  const [chosenMessages, setChosenMessages] = useState<readonly string[] | null>(null);
  const { title, body } = useCommunityScreen((state) => state.newDiscussion);
  const isPosting = useCommunityStore((state) => state.pending[`create-discussion:${spaceId || 'community'}`] === true);
  const space = spaces[spaceId];
  const mustJoin = space?.joined === false;
  const { createDiscussion, toggleMembership } = useCommunityStore.getState();
  // A press beside the dialog must not lose what was written.
  const change = (draft: Partial<{ title: string; body: string }>) =>
    useCommunityScreen.setState({ newDiscussion: { title, body, ...draft } });

  async function post(event: FormEvent) {
    event.preventDefault();
    const form = event.currentTarget;
    const artifact = sharedChatOf(chosenMessages);
    if (!(await createDiscussion({ spaceId: spaceId || null, title, body, artifact }))) return;
    useCommunityScreen.setState({ newDiscussion: { title: '', body: '' } });
    if (form.isConnected) closeCommunityDialog();
  }

  const choices = mustJoin ? [space, ...joined] : joined;
  return (
    <Dialog labelledBy={titleId} width={500} className="qv-im-dialog qv-publish" onClose={closeCommunityDialog}>
      <h2 id={titleId} className="qv-dialog-title">
        {t('community.publish.title')}
      </h2>
      <form onSubmit={post}>
        <MenuSelect
          label={t('community.publish.space')}
          value={spaceId}
          onChange={setSpaceId}
          options={[
            ...choices.map(({ id, icon, name }) => ({ value: id, label: `${icon}\u2002${name}` })),
            { value: EVERYWHERE, label: t('community.nav.community') },
          ]}
        />
        {mustJoin && (
          <p className="qv-field-hint qv-publish-join">
            {t('community.publish.join_first')}
            <Button size="small" onClick={() => void toggleMembership(spaceId)}>
              {t('community.space.join')}
            </Button>
          </p>
        )}
        <label className="qv-field-label">
          {t('community.publish.subject')}
          <input
            className="qv-field"
            data-initial-focus
            dir="auto"
            value={title}
            maxLength={TITLE_MAX_LENGTH}
            placeholder={t('community.publish.subject_placeholder')}
            onChange={(event) => change({ title: event.target.value })}
          />
        </label>
        <label className="qv-field-label">
          {t('community.publish.body')}
          <textarea
            className="qv-field"
            rows={6}
            dir="auto"
            value={body}
            placeholder={t('community.publish.body_placeholder')}
            onChange={(event) => change({ body: event.target.value })}
          />
        </label>
        <ChooseSharedMessages chosen={chosenMessages} onChange={setChosenMessages} />
        <div className="qv-notice">
          <AppIcon name="globe" size={15} />
          <span>
            <b>{t('community.publish.privacy_title')}</b>
            {t('community.publish.privacy_body')}
          </span>
        </div>
        <div className="qv-dialog-actions">
          <Button onClick={closeCommunityDialog}>{t('common.cancel')}</Button>
          <Button variant="primary" type="submit" busy={isPosting} disabled={!title.trim() || mustJoin}>
            {isPosting ? t('community.publish.submitting') : t('community.publish.submit')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
