/*
 * Shows either one connector or a directory of them, along with the dialogs for adding a server
 * and entering a token. The connectors store holds the selection, the filters and which dialog is
 * open. The page merges its instances, custom servers and cloud catalog into one list and passes
 * that down. The directory then shows either grouped sections or the results of findConnectors.
 */
import { useEffect, useMemo, useState } from 'react';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { EmptyState } from '../../kit/lists/EmptyState';
import { useScrollingClass } from '../../kit/lists/useScrollingClass';
import { SearchField } from '../../kit/SearchField';
import { SegmentedControl } from '../../kit/SegmentedControl';
import { AddConnectorDialog } from './AddConnectorDialog';
import { ConnectorDetail } from './ConnectorDetail';
import { ConnectorGrid } from './ConnectorGrid';
import { findConnectors, listConnectors, type ShownConnector } from './listConnectors';
import { TokenDialog } from './TokenDialog';
import '../pages/page.css';
import './ConnectorsPage.css';

/**
 * The chips appear in this order. Each value is also the end of a label key, so a new one needs
 * its own label.
 */
const CATEGORIES = [
  'all',
  'productivity',
  'communication',
  'development',
  'storage',
  'design',
  'data',
  'crm',
  'finance',
  'automation',
  'media',
] as const;
/** Fills two rows in a wide window. */
const SECTION_SIZE = 6;

/** The external apps: those that are connected, and those that can be. */
export function ConnectorsPage() {
  const { locale } = useLocale();
  // The cloud may have been unreachable before, and apps may have been connected on other devices.
  useEffect(() => void useConnectorsStore.getState().hydrateCloud(), []);
  // One selector per field, so that changes to other fields of the store don't render the page
  // again.
  const instances = useConnectorsStore((state) => state.instances);
  const customConnectors = useConnectorsStore((state) => state.customConnectors);
  const cloudCatalog = useConnectorsStore((state) => state.cloudCatalog);
  const selectedId = useConnectorsStore((state) => state.selectedConnectorId);
  const isAdding = useConnectorsStore((state) => state.addModalOpen);
  const tokenPromptId = useConnectorsStore((state) => state.tokenPromptId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the names follow the language
  const connectors = useMemo(
    () => listConnectors({ instances, customConnectors, cloudCatalog }),
    [instances, customConnectors, cloudCatalog, locale],
  );
  // Looked up in each render, so the detail page follows the current instance. If the ID is null
  // or its connector has gone, nothing is found and the directory appears.
  const selected = connectors.find(({ id }) => id === selectedId);
  const prompted = connectors.find(({ id }) => id === tokenPromptId);
  // The key gives each connector its own ConnectorDetail, so no state is carried over from one to
  // another. The dialogs are mounted only while needed, so their fields start empty.
  return (
    <>
      {selected ? <ConnectorDetail key={selected.id} connector={selected} /> : <Directory connectors={connectors} />}
      {isAdding && <AddConnectorDialog />}
      {prompted && <TokenDialog connector={prompted} />}
    </>
  );
}

function Directory({ connectors }: { connectors: readonly ShownConnector[] }) {
  const { t } = useLocale();
  const scrollArea = useScrollingClass();
  const filter = useConnectorsStore((state) => state.filter);
  const category = useConnectorsStore((state) => state.category);
  const searchQuery = useConnectorsStore((state) => state.searchQuery);
  const { openAddModal, setCategory, setFilter, setSearchQuery } = useConnectorsStore.getState();
  // Spaces alone aren't a search, and leave the sections in place.
  const isSearching = searchQuery.trim() !== '';
  // A search under 'discover' covers all categories. The category chips are hidden there, so a
  // category chosen earlier, such as 'design', would narrow the results without being visible.
  return (
    <div ref={scrollArea} className="qv-page scrollbar-autohide">
      <header className="qv-page-header">
        <div className="qv-page-bar">
          <div className="qv-page-heading">
            <h1 className="qv-page-title">{t('connectors.title')}</h1>
            <p className="qv-page-subtitle">{t('connectors.subtitle')}</p>
          </div>
          <Button icon="plus" onClick={openAddModal}>
            {t('connectors.action.add_custom')}
          </Button>
        </div>
        <div className="qv-page-bar">
          <SegmentedControl
            ariaLabel={t('connectors.title')}
            value={filter}
            onChange={setFilter}
            segments={(['discover', 'all', 'connected', 'available'] as const).map((value) => ({
              value,
              label: t(`connectors.filter.${value}`),
            }))}
          />
          <span className="qv-page-space" />
          <SearchField
            className="qv-connectors-search"
            value={searchQuery}
            onChange={setSearchQuery}
            placeholder={t('connectors.search_placeholder')}
          />
        </div>
        {filter !== 'discover' && (
          <div className="qv-page-bar qv-connectors-categories">
            {CATEGORIES.map((value) => (
              <button
                key={value}
                type="button"
                className="qv-chip"
                aria-pressed={category === value}
                onClick={() => setCategory(value)}
              >
                {t(`connectors.category.${value}`)}
              </button>
            ))}
          </div>
        )}
      </header>
      <Unavailable />
      {filter === 'discover' && !isSearching ? (
        <Sections connectors={connectors} />
      ) : (
        <Found
          connectors={findConnectors(connectors, {
            searchQuery,
            filter: filter === 'discover' ? 'all' : filter,
            category: filter === 'discover' ? 'all' : category,
          })}
          isConnectedOnly={filter === 'connected' && !isSearching}
        />
      )}
    </div>
  );
}

/** Explains why nothing can be connected now. */
function Unavailable() {
  const { t } = useLocale();
  const cloudEnabled = useConnectorsStore((state) => state.cloudEnabled);
  // There are three cases: true shows nothing, false gives the 'dormant' texts, and null the
  // 'offline' ones. After this return, reason still has to tell null from false.
  if (cloudEnabled) return null;
  const reason = cloudEnabled === null ? 'offline' : 'dormant';
  return (
    <div role="status" className="qv-notice">
      <AppIcon name={cloudEnabled === null ? 'cloudOff' : 'info'} size={16} />
      <div>
        <b>{t(`connectors.unavailable.${reason}_title`)}</b>
        <br />
        {t(`connectors.unavailable.${reason}_body`)}
      </div>
    </div>
  );
}

function Sections({ connectors }: { connectors: readonly ShownConnector[] }) {
  const { t } = useLocale();
  const { setFilter } = useConnectorsStore.getState();
  // An app keeps its place while it connects. Otherwise, a second click could hit another app that has moved up.
  const [ownIds] = useState(() => new Set<string>());
  // Updates the set during render, which is harmless to repeat with the same connectors.
  // 'connecting' leaves the set as it is: a new app stays among the offers until it is 'connected'
  // or 'error', while one that reconnects stays in the user's own section.
  for (const { id, instance } of connectors) {
    if (!instance) ownIds.delete(id);
    else if (instance.status !== 'connecting') ownIds.add(id);
  }
  const free = connectors.filter(({ id, isOffered }) => isOffered && !ownIds.has(id));
  // A custom server has no entry, so it matches none of these groups. An app can be in two, for
  // example if it is both featured and popular. With 8 matches, 6 are shown and isWhole is false,
  // which adds the button for viewing the others.
  const offers = [
    { title: t('connectors.section.instant'), items: free.filter(({ entry }) => entry?.authType === 'none') },
    { title: t('connectors.section.featured'), items: free.filter(({ entry }) => entry?.featured) },
    {
      title: t('connectors.section.popular'),
      items: free.filter(({ entry }) => entry?.popular && entry.authType !== 'none'),
    },
  ].map(({ title, items }) => ({ title, items: items.slice(0, SECTION_SIZE), isWhole: items.length <= SECTION_SIZE }));
  // Built after the slice, from what is really shown. An app that is connecting but comes after
  // the first six is therefore missing here, and turns up in the user's own section instead of
  // nowhere. The lookup works by identity, as both lists hold the same objects.
  const offered = new Set(offers.flatMap(({ items }) => items));
  const own = connectors.filter((connector) => connector.instance && !offered.has(connector));
  const sections = [{ title: t('connectors.section.my'), items: own, isWhole: true }, ...offers];
  // Empty groups are dropped along with their headings. Changing the filter also replaces the
  // sections with the list of results.
  return sections
    .filter(({ items }) => items.length > 0)
    .map(({ title, items, isWhole }) => (
      <section key={title} className="qv-connectors-part" aria-label={title}>
        <div className="qv-connectors-section">
          <h2 className="qv-section-title">{title}</h2>
          {!isWhole && (
            <button type="button" onClick={() => setFilter('available')}>
              {t('connectors.section.view_all')}
            </button>
          )}
        </div>
        <ConnectorGrid connectors={items} />
      </section>
    ));
}

function Found({ connectors, isConnectedOnly }: { connectors: ShownConnector[]; isConnectedOnly: boolean }) {
  const { t } = useLocale();
  if (connectors.length > 0) return <ConnectorGrid connectors={connectors} />;
  // Having no connections calls for browsing, whereas a search without results calls for other
  // words.
  if (!isConnectedOnly) {
    return (
      <EmptyState
        icon="search"
        title={t('connectors.empty.no_results')}
        subtitle={t('connectors.empty.no_results_hint')}
      />
    );
  }
  return (
    <EmptyState icon="connectors" title={t('connectors.empty.none_connected')}>
      <Button onClick={() => useConnectorsStore.getState().setFilter('discover')}>
        {t('connectors.empty.browse')}
      </Button>
    </EmptyState>
  );
}
