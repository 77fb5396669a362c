import { useLocale } from '../../../i18n/localeStore';
import type { LabelKey } from '../../../i18n/translate';
import { Button } from '../../../kit/Button';
import { AppIcon } from '../../../kit/icons/AppIcon';
import type { CommunityLocation, CommunitySection } from '../../../places/communityPlace';
import { useCommunityStore } from '../communityStore';
import { openCommunityDialog, openSection, openSpace } from './communityScreen';
import './community.css';

const SECTIONS: Record<CommunitySection, LabelKey> = {
  following: 'community.nav.following',
  discover: 'community.nav.discover',
  saved: 'community.nav.saved',
  spaces: 'community.nav.spaces',
  inbox: 'community.nav.inbox',
};

/** The sections, in the window's header. In a discussion, the way back instead. */
export function CommunityHeader() {
  const location = useCommunityStore((state) => state.location);
  if (location.kind === 'discussion') return <WayBack location={location} />;
  return <Sections location={location} />;
}

function Sections({ location }: { location: Exclude<CommunityLocation, { kind: 'discussion' }> }) {
  const { t } = useLocale();
  const unreadCount = useCommunityStore((state) => state.unreadCount);
  const spaceId = location.kind === 'space' ? location.space_id : null;
  const isMember = useCommunityStore((state) => !spaceId || state.spaces[spaceId]?.joined !== false);
  const current = location.kind === 'space' ? 'spaces' : location.section;
  return (
    <>
      <nav className="qv-community-nav" aria-label={t('community.nav.label')}>
        {(Object.keys(SECTIONS) as CommunitySection[]).map((section) => (
          <button
            key={section}
            type="button"
            className="qv-chip"
            aria-current={section === current ? 'page' : undefined}
            onClick={() => openSection(section)}
          >
            {t(SECTIONS[section])}
            {section === 'inbox' && unreadCount > 0 && (
              <span className="qv-count" title={t('community.inbox.unread_count', { count: unreadCount })}>
                {unreadCount}
              </span>
            )}
          </button>
        ))}
      </nav>
      <div className="qv-community-new">
        <Button
          variant={isMember ? 'primary' : 'plain'}
          icon="plus"
          onClick={() => openCommunityDialog({ name: 'publish', spaceId })}
        >
          <span>{t('community.publish.action')}</span>
        </Button>
      </div>
    </>
  );
}

function WayBack({ location }: { location: Extract<CommunityLocation, { kind: 'discussion' }> }) {
  const { t } = useLocale();
  const space = useCommunityStore((state) => {
    const { discussion_id: id, space_id: spaceId } = location;
    return state.discussions[id]?.space ?? (spaceId ? state.spaces[spaceId] : null);
  });
  return (
    <button type="button" className="qv-chip" onClick={() => (space ? openSpace(space.id) : openSection('discover'))}>
      <AppIcon name="chevronLeft" size={15} />
      <span className="qv-truncate" dir="auto">
        {space?.name ?? t('community.nav.discover')}
      </span>
    </button>
  );
}
