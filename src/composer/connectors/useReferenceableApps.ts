import { useMemo } from 'react';
import { referenceableConnections, useConnectorsStore } from '../../connectors/connectorsStore';
import type { ConnectorConnection } from '../../foundation/api/connectorsApi';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import type { ComposerSurface } from '../useComposerSurface';

/** The apps that a message written here could mention, or null where it can mention none. */
export function useReferenceableApps({
  isAnonymous,
  isCommittee,
  isImageMode,
  isReadOnly,
  hasSendOverride,
  model,
}: ComposerSurface): ConnectorConnection[] | null {
  const connections = useConnectorsStore((state) => state.cloudConnections);
  const isOrdinaryChat = !isAnonymous && !isCommittee && !isImageMode && !isReadOnly && !hasSendOverride;
  const isPossible = ADVANCED_WORKSPACE_ENABLED && isOrdinaryChat && model.source === 'cloud';
  return useMemo(() => (isPossible ? referenceableConnections(connections) : null), [isPossible, connections]);
}

export const referenceTarget = ({ id, connector_id: connectorId, display_name: displayName }: ConnectorConnection) => ({
  connectionId: id,
  connectorId,
  displayName,
  logoId: connectorId,
});
