/** A mention of a connected app inside a message text. Offsets count UTF-16 units; `end` is exclusive. */
export interface ConnectorReference {
  version: 1;
  refId: string;
  connectionId: string;
  connectorId: string;
  displayName: string;
  start: number;
  end: number;
}
