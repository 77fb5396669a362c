/*
 * Shows the people the user has blocked, in a paged list with a button to unblock each. The list
 * lives in the community store: opening the dialog requests it, and the selector renders whatever
 * arrives. Unblocking calls the store too, so a row changes only when the store's page does.
 */
import { useEffect, useId } from 'react';
import { useLocale } from '../../../../i18n/localeStore';
import { Button } from '../../../../kit/Button';
import { Dialog } from '../../../../kit/dialogs/Dialog';
import { avatarTint, UserAvatar } from '../../../../kit/icons/UserAvatar';
import { formatListTime } from '../../../../workspace/pages/formatListTime';
import { nameOf } from '../../../nameOf';
import { useCommunityStore } from '../../communityStore';
import { closeCommunityDialog } from '../communityScreen';
import { Paged } from '../PageStates';
import '../../../screens/people/PersonRow.css';

export function BlockedUsersDialog() {
  const { t } = useLocale();
  // Ties the heading to the dialog as its accessible name. A generated id can't clash with another
  // one on the page.
  const titleId = useId();
  const page = useCommunityStore((state) => state.blockedUsers);
  const { loadBlockedUsers, unblockUser } = useCommunityStore.getState();
  // Runs once per opening, as the dialog is mounted anew each time. `void` turns the promise into
  // undefined, because React takes an effect's return value for a cleanup function. Blocks loaded
  // earlier can be on screen meanwhile, since the page is read from the store.
  useEffect(() => void useCommunityStore.getState().loadBlockedUsers(), []);
  // Rows are keyed by the blocked user's id, which also picks the avatar's tint and is what
  // `unblockUser` takes. The button's label repeats the name, so that equal buttons can be told
  // apart without seeing the row.
  return (
    <Dialog labelledBy={titleId} width={400} onClose={closeCommunityDialog}>
      <h2 id={titleId} className="qv-dialog-title">
        {t('community.safety.blocked_title')}
      </h2>
      <p className="qv-dialog-message">{t('community.safety.blocked_body')}</p>
      <div className="qv-people">
        <Paged
          page={page}
          loadingLabel={t('community.loading.blocks')}
          errorLabel={t('community.error.blocks')}
          onLoad={(more) => void loadBlockedUsers(more)}
          empty={<p className="qv-hidden-reply">{t('community.safety.empty')}</p>}
        >
          {page.items.map(({ actor, created_at: time }) => (
            <div key={actor.user_id} className="qv-person">
              <UserAvatar
                name={nameOf(actor)}
                avatarUrl={actor.avatar_url}
                size={28}
                tint={avatarTint(actor.user_id)}
              />
              <b className="qv-truncate" dir="auto">
                {nameOf(actor)}
              </b>
              <small className="qv-truncate">{t('community.safety.blocked_at', { time: formatListTime(time) })}</small>
              <Button
                size="small"
                aria-label={`${t('community.action.unblock')}: ${nameOf(actor)}`}
                onClick={() => void unblockUser(actor.user_id)}
              >
                {t('community.action.unblock')}
              </Button>
            </div>
          ))}
        </Paged>
      </div>
      <div className="qv-dialog-actions">
        <Button onClick={closeCommunityDialog}>{t('common.close')}</Button>
      </div>
    </Dialog>
  );
}
