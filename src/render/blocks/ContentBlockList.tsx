import type { ReactNode } from 'react';
import type { ContentBlock } from '../../foundation/records/contentBlock';

export interface ContentBlockListProps {
  blocks: readonly ContentBlock[];
  /** Whether the reply is the one that is written now. */
  isStreaming: boolean;
  messageId?: string;
  conversationId?: string;
  /** Artifacts become cards and pictures; else they stay code. */
  artifactCards?: boolean;
}

/** The steps of a reply in the order in which the model took them. */
export function ContentBlockList(_props: ContentBlockListProps): ReactNode {
  throw new Error('ContentBlockList is not built yet');
}
