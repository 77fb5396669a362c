import { useMemo } from 'react';
import { referenceableConnections, useConnectorsStore } from '../../connectors/connectorsStore';
import type { ConnectorConnection } from '../../foundation/api/connectorsApi';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import type { ComposerSurface } from '../useComposerSurface';

/** Whether messages written here can mention apps, provided that the model can reach them. */
export function isPlaceForApps(surface: ComposerSurface): boolean {
  const { isAnonymous, isCommittee, isImageMode, isReadOnly, hasSendOverride } = surface;
  return ADVANCED_WORKSPACE_ENABLED && !isAnonymous && !isCommittee && !isImageMode && !isReadOnly && !hasSendOverride;
}

/** Returns the apps that a message written here can mention, or null if it can't mention any. */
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
