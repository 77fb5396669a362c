/*
 * Renders the overview of spaces from two store lists, `joined` and `discover`, each with its own
 * paging. Cards of the first list come on top, and the second is reduced to spaces the user hasn't
 * joined, so the same space isn't offered twice. Joining from a card goes through the store, and
 * the lists selected here decide where the card is drawn afterwards. A click on the card itself
 * opens the space.
 */
import type { CommunitySpace } from '../../../foundation/api/communityApi';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { EmptyState } from '../../../kit/lists/EmptyState';
import { useCommunityStore } from '../communityStore';
import { CommunityColumn } from './CommunityColumn';
import { openSpace } from './communityScreen';
import { Paged } from './PageStates';
import { spaceFacts } from './spaceFacts';
import './SpacesSection.css';

/** All spaces, the user's own first. */
export function SpacesSection() {
  const { t } = useLocale();
  const joined = useCommunityStore((state) => state.spaceLists.joined);
  const discover = useCommunityStore((state) => state.spaceLists.discover);
  // The discover list can contain joined spaces. If it holds A, B and C and B is joined, A and C
  // remain. Filtering is done on the items only: `Paged` below still gets the whole page, so its
  // paging and its idea of empty follow the unfiltered list.
  const others = discover.items.filter((space) => !space.joined);
  const { loadSpaces } = useCommunityStore.getState();
  const labels = { loadingLabel: t('community.loading.spaces'), errorLabel: t('community.error.spaces') };
  // The user's own section is left out while it has no items. The empty state needs both lists to
  // be empty: with a joined space on screen, `empty` is false and renders nothing. If all
  // discovered spaces are joined, the featured heading is dropped too.
  return (
    <CommunityColumn place="spaces">
      <h1 className="qv-visually-hidden">{t('community.nav.spaces')}</h1>
      {joined.items.length > 0 && (
        <section className="qv-spaces-section">
          <h2 className="qv-section-title">{t('community.spaces.yours')}</h2>
          <Paged {...labels} page={joined} onLoad={(more) => void loadSpaces('joined', more)} empty={null}>
            <SpaceCards spaces={joined.items} />
          </Paged>
        </section>
      )}
      <Paged
        {...labels}
        page={discover}
        onLoad={(more) => void loadSpaces('discover', more)}
        empty={
          joined.items.length === 0 && (
            <EmptyState
              icon="community"
              title={t('community.empty.spaces')}
              subtitle={t('community.empty.spaces_body')}
            />
          )
        }
      >
        {others.length > 0 && (
          <section className="qv-spaces-section">
            <h2 className="qv-section-title">{t('community.spaces.featured')}</h2>
            <SpaceCards spaces={others} />
          </section>
        )}
      </Paged>
    </CommunityColumn>
  );
}

/**
 * Used for both sections, so a card looks the same in each and differs only by its `joined` flag.
 */
function SpaceCards({ spaces }: { spaces: readonly CommunitySpace[] }) {
  return (
    <ul className="qv-spaces">
      {spaces.map((space) => (
        <SpaceCard key={space.id} space={space} />
      ))}
    </ul>
  );
}

/**
 * The join button sits beside the card's main button, since buttons can't be nested. Its label
 * includes the space's name to tell apart the many equal buttons on the page. A joined space shows
 * a plain mark here, with no way to leave.
 */
function SpaceCard({ space }: { space: CommunitySpace }) {
  const { t } = useLocale();
  const { id, icon, name, description, is_official: isOfficial, joined } = space;
  return (
    <li className="qv-space-card">
      <button type="button" onClick={() => openSpace(id)}>
        <span className="qv-space-tile" aria-hidden>
          {icon}
        </span>
        <span>
          <b dir="auto">
            {name}
            {isOfficial && <span className="qv-badge">{t('community.space.official')}</span>}
          </b>
          <small className="qv-truncate" dir="auto">
            {description}
          </small>
          <small>{spaceFacts(space)}</small>
        </span>
      </button>
      {joined ? (
        <span className="qv-space-joined">
          <AppIcon name="check" size={14} strokeWidth={2} />
          {t('community.space.joined')}
        </span>
      ) : (
        <Button
          size="small"
          aria-label={`${t('community.space.join')}: ${name}`}
          onClick={() => void useCommunityStore.getState().toggleMembership(id)}
        >
          {t('community.space.join')}
        </Button>
      )}
    </li>
  );
}
