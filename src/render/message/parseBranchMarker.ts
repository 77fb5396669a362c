import { BRANCH_MARKER_PREFIX } from '../../chat/branchOf';

export interface BranchInfo {
  /** The conversation that was branched. */
  sourceId: string;
  /** Its title at that time. */
  sourceTitle: string;
}

/** Parses the marker at the beginning of a branch. Returns null for any other line between messages. */
export function parseBranchMarker(content: string): BranchInfo | null {
  if (!content.startsWith(BRANCH_MARKER_PREFIX)) return null;
  try {
    const { sourceId, sourceTitle } = JSON.parse(content.slice(BRANCH_MARKER_PREFIX.length)) ?? {};
    return typeof sourceId === 'string' && typeof sourceTitle === 'string' ? { sourceId, sourceTitle } : null;
  } catch {
    return null;
  }
}
