import { useShallow } from 'zustand/react/shallow';
import { useLocale } from '../../../i18n/localeStore';
import type { LabelKey } from '../../../i18n/translate';
import { AppIcon, type AppIconName } from '../../../kit/icons/AppIcon';
import { EmptyState } from '../../../kit/lists/EmptyState';
import type { FeedScope } from '../../../places/communityPlace';
import { joinedSpaces } from '../communityRecords';
import { useCommunityStore } from '../communityStore';
import { CommunityColumn } from './CommunityColumn';
import { DiscussionEntry } from './discussion/DiscussionEntry';
import { Paged } from './PageStates';
import { SpaceRows } from './SpaceRows';

const EMPTY: Record<FeedScope, { icon: AppIconName; title: LabelKey; body: LabelKey }> = {
  following: { icon: 'users', title: 'community.empty.following', body: 'community.empty.following_body' },
  discover: { icon: 'chats', title: 'community.empty.discover', body: 'community.empty.discover_body' },
  saved: { icon: 'webLibrary', title: 'community.empty.saved', body: 'community.empty.saved_body' },
};

/** The newest discussions: all of them, those of the user's spaces, or the saved ones. */
export function FeedSection({ scope }: { scope: FeedScope }) {
  const { t } = useLocale();
  const page = useCommunityStore((state) => state.feeds[scope]);
  const { icon, title, body } = EMPTY[scope];
  return (
    <CommunityColumn place={scope} aside={<SpacesAside />}>
      <h1 className="qv-visually-hidden">{t(`community.nav.${scope}`)}</h1>
      <Paged
        page={page}
        loadingLabel={t('community.loading.feed')}
        errorLabel={t('community.error.feed')}
        onLoad={(more) => void useCommunityStore.getState().loadFeed(scope, more)}
        empty={<EmptyState icon={icon} title={t(title)} subtitle={t(body)} />}
      >
        {page.items.map((discussion) => (
          <DiscussionEntry key={discussion.id} discussion={discussion} />
        ))}
      </Paged>
    </CommunityColumn>
  );
}

function SpacesAside() {
  const { t } = useLocale();
  const joined = useCommunityStore(useShallow(joinedSpaces));
  const discover = useCommunityStore((state) => state.spaceLists.discover.items);
  const others = discover.filter((space) => !space.joined);
  return (
    <>
      {joined.length > 0 && <SpaceRows title={t('community.spaces.yours')} spaces={joined} />}
      {others.length > 0 && <SpaceRows title={t('community.spaces.featured')} spaces={others} showsMembers />}
      <p className="qv-community-note">
        <b>
          <AppIcon name="lock" size={13} strokeWidth={2} />
          {t('community.privacy.title')}
        </b>
        {t('community.privacy.body')}
      </p>
    </>
  );
}
