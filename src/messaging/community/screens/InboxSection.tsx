import { ZibboMascotIcon } from '../../../chat/models/ZibboMascotIcon';
import type { CommunityNotification } from '../../../foundation/api/communityApi';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { AppIcon, type AppIconName } from '../../../kit/icons/AppIcon';
import { EmptyState } from '../../../kit/lists/EmptyState';
import { useCommunityStore } from '../communityStore';
import { CommunityColumn } from './CommunityColumn';
import { openCommunityDialog, openDiscussion } from './communityScreen';
import { formatPostTime } from './formatPostTime';
import { Paged } from './PageStates';
import '../../../workspace/pages/ThreadListPage.css';
import './InboxSection.css';

/** Notifications about what others did with the user's posts. */
export function InboxSection() {
  const { t } = useLocale();
  const page = useCommunityStore((state) => state.notifications);
  const hasUnread = useCommunityStore((state) => state.unreadCount > 0);
  const { loadNotifications, markAllNotificationsRead } = useCommunityStore.getState();
  return (
    <CommunityColumn place="inbox" aside={<Safety />}>
      <div className="qv-threads-heading qv-inbox-heading">
        <div>
          <h1 className="qv-page-title">{t('community.inbox.title')}</h1>
          <p>{t('community.inbox.body')}</p>
        </div>
        {hasUnread && (
          <Button variant="quiet" onClick={() => void markAllNotificationsRead()}>
            {t('community.inbox.mark_all')}
          </Button>
        )}
      </div>
      <Paged
        page={page}
        loadingLabel={t('community.loading.inbox')}
        errorLabel={t('community.error.inbox')}
        onLoad={(more) => void loadNotifications(more)}
        empty={
          <EmptyState icon="inbox" title={t('community.empty.inbox')} subtitle={t('community.empty.inbox_body')} />
        }
      >
        <div className="qv-notifications">
          {page.items.map((notification) => (
            <NotificationRow key={notification.id} notification={notification} />
          ))}
        </div>
      </Paged>
      <div className="qv-inbox-safety">
        <ManageBlocked />
      </div>
    </CommunityColumn>
  );
}

function NotificationRow({ notification }: { notification: CommunityNotification }) {
  const { id, type, title, body, is_read: isRead, created_at: time, discussion_id: discussionId } = notification;
  return (
    <button
      type="button"
      className="qv-notification"
      data-unread={!isRead || undefined}
      onClick={() => {
        void useCommunityStore.getState().markNotificationRead(id);
        if (discussionId) openDiscussion(discussionId);
      }}
    >
      <span>{isFromAI(type) ? <ZibboMascotIcon size={22} /> : <AppIcon name={iconOf(type)} size={16} />}</span>
      <span>
        <b dir="auto">{title}</b>
        <small className="qv-truncate" dir="auto">
          {body}
        </small>
      </span>
      <time dateTime={time}>
        {formatPostTime(time)}
        {!isRead && <i className="qv-unread-dot" />}
      </time>
    </button>
  );
}

const isFromAI = (type: string) => /zibbo|ai_reply/.test(type);

function iconOf(type: string): AppIconName {
  if (type.includes('reaction')) return 'heart';
  return type.includes('moderation') ? 'shield' : 'reply';
}

function Safety() {
  const { t } = useLocale();
  return (
    <>
      <h2>{t('community.safety.title')}</h2>
      <p className="qv-community-note">{t('community.safety.blocked_body')}</p>
      <ManageBlocked />
    </>
  );
}

function ManageBlocked() {
  const { t } = useLocale();
  return (
    <Button variant="quiet" size="small" onClick={() => openCommunityDialog({ name: 'blocked' })}>
      {t('community.safety.manage')}
    </Button>
  );
}
