import { useMemo } from 'react';
import { referenceableConnections, useConnectorsStore } from '../../connectors/connectorsStore';
import type { ConnectorConnection } from '../../foundation/api/connectorsApi';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import type { ComposerSurface } from '../useComposerSurface';

/** Whether messages written here can mention apps, as soon as the model reaches them. */
export function isPlaceForApps(surface: ComposerSurface): boolean {
  const { isAnonymous, isCommittee, isImageMode, isReadOnly, hasSendOverride } = surface;
  return ADVANCED_WORKSPACE_ENABLED && !isAnonymous && !isCommittee && !isImageMode && !isReadOnly && !hasSendOverride;
}

/** The apps that a message written here could mention, or null where it can mention none. */
export function useReferenceableApps(surface: ComposerSurface): ConnectorConnection[] | null {
  const connections = useConnectorsStore((state) => state.cloudConnections);
  const isPossible = isPlaceForApps(surface) && surface.model.source === 'cloud';
  return useMemo(() => (isPossible ? referenceableConnections(connections) : null), [isPossible, connections]);
}

export const referenceTarget = ({ id, connector_id: connectorId, display_name: displayName }: ConnectorConnection) => ({
  connectionId: id,
  connectorId,
  displayName,
  logoId: connectorId,
});
