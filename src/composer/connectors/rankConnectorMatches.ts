import type { ConnectorConnection } from '../../foundation/api/connectorsApi';
import { fuzzyMatch } from '../suggestions/fuzzyMatch';

/** A match in the id counts less than one in the name, which is what the user sees. */
const ID_WEIGHT = 0.9;

export interface ConnectorMatch {
  connection: ConnectorConnection;
  /** The matched characters of the name. Empty if only the id matched. */
  nameIndices: readonly number[];
}

/** Returns the matching apps, the best one first. Without a query, returns all apps in their order. */
export function rankConnectorMatches(connections: readonly ConnectorConnection[], query: string): ConnectorMatch[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return connections.map((connection) => ({ connection, nameIndices: [] }));
  return connections
    .flatMap((connection) => {
      const name = fuzzyMatch(wanted, connection.display_name);
      const id = fuzzyMatch(wanted, connection.connector_id);
      if (!name && !id) return [];
      const idScore = id ? id.score * ID_WEIGHT : Number.NEGATIVE_INFINITY;
      const nameScore = name?.score ?? Number.NEGATIVE_INFINITY;
      const nameIndices = name && nameScore >= idScore ? name.indices : [];
      return { connection, nameIndices, score: Math.max(nameScore, idScore) };
    })
    .sort((a, b) => b.score - a.score)
    .map(({ connection, nameIndices }) => ({ connection, nameIndices }));
}
