/*
 * Merges the user's own servers and the built-in catalog with the known connections into one list,
 * and narrows that list by filter, category and search text. Both functions build new arrays and
 * leave their input as it is.
 */
import { CONNECTOR_CATALOG, type ConnectorCatalogEntry } from '../../connectors/connectorCatalog';
import type { ConnectorInstance, ConnectorsState, CustomConnector } from '../../connectors/connectorsState';
import { t, translate } from '../../i18n/translate';

/** One app, or one of the user's own tool servers, as the pages show it. */
export interface ShownConnector {
  id: string;
  name: string;
  description: string;
  logoId: string;
  instance: ConnectorInstance | undefined;
  /**
   * Set for catalog apps, while custom is set for the user's own servers. listConnectors fills
   * exactly one of the two.
   */
  entry: ConnectorCatalogEntry | undefined;
  custom: CustomConnector | undefined;
  /** Whether the cloud can connect it. An app that is connected already stays visible without this. */
  isOffered: boolean;
}

type Known = Pick<ConnectorsState, 'instances' | 'customConnectors' | 'cloudCatalog'>;

/**
 * Own servers come first, and findConnectors keeps this order. Texts are translated here, so the
 * list has to be built again when the language changes.
 */
export function listConnectors({ instances, customConnectors, cloudCatalog }: Known): ShownConnector[] {
  return [
    ...customConnectors.map((custom) => ({
      id: custom.id,
      name: custom.name,
      description: t('connectors.detail.custom_no_desc'),
      logoId: 'custom',
      instance: instances[custom.id],
      entry: undefined,
      custom,
      isOffered: true,
    })),
    ...CONNECTOR_CATALOG.map((entry) => ({
      id: entry.id,
      name: t(entry.nameKey),
      description: translate(entry.descriptionKey),
      logoId: entry.logoId,
      instance: instances[entry.id],
      entry,
      custom: undefined,
      isOffered: Object.hasOwn(cloudCatalog, entry.id),
    })),
  ];
}

export function findConnectors(
  connectors: readonly ShownConnector[],
  { filter, category, searchQuery }: Pick<ConnectorsState, 'filter' | 'category' | 'searchQuery'>,
): ShownConnector[] {
  const wanted = searchQuery.trim().toLocaleLowerCase();
  return connectors.filter(({ name, description, instance, entry, isOffered }) => {
    if (!isOffered && !instance) return false;
    // An instance of any status passes, even 'connecting' or 'error'.
    if (filter === 'connected' && !instance) return false;
    if (filter === 'available' && instance) return false;
    // Own servers have no entry, so they pass under 'all' alone.
    if (category !== 'all' && entry?.category !== category) return false;
    // The \0 keeps a search from matching across the border: 'ab' doesn't find the name 'a' with
    // the description 'b'. An empty search matches everything.
    return `${name}\0${description}`.toLocaleLowerCase().includes(wanted);
  });
}
