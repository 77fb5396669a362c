/*
 * Renders the page of one space from what the community store holds under its id. While the store
 * has no record of the space, a loading or failure state fills the column; once there is one, the
 * header, membership control and paged discussions take its place. The components subscribe to
 * data through selectors but fetch actions with `getState()`, so a click changes the store and the
 * changed record comes back through the selectors. Membership and notification changes therefore
 * need no state of their own here.
 */
import type { CommunitySpace } from '../../../foundation/api/communityApi';
import { useLocale } from '../../../i18n/localeStore';
import type { LabelKey } from '../../../i18n/translate';
import { Button } from '../../../kit/Button';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { EmptyState } from '../../../kit/lists/EmptyState';
import { LoadFailure } from '../../../kit/lists/LoadFailure';
import { PopoverMenu } from '../../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../../kit/menus/useMenuButton';
import { emptyPage } from '../communityRecords';
import { useCommunityStore } from '../communityStore';
import { CommunityColumn } from './CommunityColumn';
import { DiscussionEntry } from './discussion/DiscussionEntry';
import { LoadingLines, Paged } from './PageStates';
import { spaceFacts } from './spaceFacts';
import './SpacePage.css';

/**
 * One shared object, because the selector below must return the same reference while nothing has
 * changed. A new empty page on each call would look like a store change at every check and cause
 * needless or endless rendering.
 */
const NO_DISCUSSIONS = emptyPage<never>();

/** One space: its purpose, the user's membership, and its discussions. */
export function SpacePage({ spaceId }: { spaceId: string }) {
  const { t } = useLocale();
  const space = useCommunityStore((state) => state.spaces[spaceId]);
  // Matters only while the record is missing. If a space is already in the store and a later
  // request fails, the page stays and this flag is ignored.
  const hasFailed = useCommunityStore((state) => state.spaceStatus[spaceId] === 'error');
  const page = useCommunityStore((state) => state.discussionsBySpace[spaceId] ?? NO_DISCUSSIONS);
  const { ensureSpace, loadSpaceDiscussions } = useCommunityStore.getState();
  // The hooks above run before this return, so their order stays the same when the record arrives.
  // The one request made in this branch is the retry.
  if (!space) {
    return (
      <CommunityColumn>
        {hasFailed ? (
          <LoadFailure text={t('community.error.space')} onRetry={() => void ensureSpace(spaceId)} />
        ) : (
          <LoadingLines label={t('community.loading.space')} />
        )}
      </CommunityColumn>
    );
  }
  // `place` and `aside` are passed only here, so the guidance appears together with the space and
  // not during loading.
  return (
    <CommunityColumn place={spaceId} aside={<Guidance />}>
      <header className="qv-space-head">
        <span className="qv-space-tile" aria-hidden>
          {space.icon}
        </span>
        <div>
          <h1 className="qv-page-title" dir="auto">
            {space.name}
            {space.is_official && <span className="qv-badge">{t('community.space.official')}</span>}
          </h1>
          <p>{spaceFacts(space)}</p>
        </div>
        <MembershipButton space={space} />
      </header>
      {space.description && (
        <p className="qv-space-about" dir="auto">
          {space.description}
        </p>
      )}
      <Paged
        page={page}
        loadingLabel={t('community.loading.feed')}
        errorLabel={t('community.error.feed')}
        onLoad={(more) => void loadSpaceDiscussions(spaceId, more)}
        empty={
          <EmptyState icon="chats" title={t('community.empty.space')} subtitle={t('community.empty.space_body')} />
        }
      >
        {page.items.map((discussion) => (
          <DiscussionEntry key={discussion.id} discussion={discussion} showsSpace={false} />
        ))}
      </Paged>
    </CommunityColumn>
  );
}

function Guidance() {
  const { t } = useLocale();
  return (
    <>
      <h2>{t('community.space.guidance_title')}</h2>
      <p className="qv-community-note">{t('community.space.guidance_body')}</p>
    </>
  );
}

/**
 * Pairs of the value given to `setNotificationLevel` and the label shown for it, in menu order.
 * The first one is also what the menu ticks when a space has no level.
 */
const LEVELS: readonly [string, LabelKey][] = [
  ['all', 'community.notifications.all'],
  ['mentions', 'community.notifications.mentions'],
  ['none', 'community.notifications.off'],
];

/**
 * A space the user hasn't joined gets a plain join button. A joined one gets a button that opens a
 * menu, where the ticked switch leaves the space and the rows below set the notification level.
 */
function MembershipButton({ space }: { space: CommunitySpace }) {
  const { t } = useLocale();
  const { anchor, close, menuButton } = useMenuButton();
  const { toggleMembership, setNotificationLevel } = useCommunityStore.getState();
  const { id, joined, notification_level: level } = space;
  // `useMenuButton` has to be called above this return, as `joined` can flip while the component
  // stays mounted and hooks may not be skipped between renders.
  if (!joined) {
    return (
      <Button variant="primary" onClick={() => void toggleMembership(id)}>
        {t('community.space.join')}
      </Button>
    );
  }
  return (
    <>
      <Button icon="check" {...menuButton}>
        {t('community.space.joined')}
        <AppIcon name="chevronDown" size={13} strokeWidth={2} />
      </Button>
      {anchor && (
        <PopoverMenu
          anchorEl={anchor}
          align="end"
          minWidth={196}
          solid
          ariaLabel={t('community.notifications.label')}
          onClose={close}
        >
          <PopoverMenuItem
            checked
            isSwitch
            label={t('community.space.joined')}
            onClick={() => {
              // Closes first, because leaving swaps this branch for the join button, which has no
              // menu to hang from the anchor.
              close();
              void toggleMembership(id);
            }}
          />
          <PopoverMenuDivider />
          <div className="qv-menu-heading qv-space-levels">{t('community.notifications.label')}</div>
          {LEVELS.map(([value, label]) => (
            <PopoverMenuItem
              key={value}
              checked={value === (level ?? 'all')}
              label={t(label)}
              onClick={() => {
                // The tick isn't set here: it follows `notification_level` in the store. With a
                // level of null the row for 'all' is ticked, with 'none' the last one.
                close();
                void setNotificationLevel(id, value);
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </>
  );
}
