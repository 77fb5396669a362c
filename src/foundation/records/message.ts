import type { Attachment } from './attachment';
import type { ConnectorReference } from './connectorReference';
import type { ContentBlock } from './contentBlock';
import type { PastedBlock } from './pastedBlock';

export type MessageRole = 'user' | 'assistant' | 'system';

export type MessageStatus = 'pending' | 'streaming' | 'complete' | 'stopped' | 'error';

export interface MessageMeta {
  promptTokens: number;
  completionTokens: number;
  timeToFirstTokenMs: number;
  totalTimeMs: number;
  /** The reply is incomplete, because it reached its token limit. */
  isUsedUp?: true;
}

export interface Message {
  id: string;
  conversationId: string;
  role: MessageRole;
  content: string;
  modelId: string | null;
  status: MessageStatus;
  attachments: Attachment[];
  pastedBlocks: PastedBlock[] | null;
  connectorReferences: ConnectorReference[] | null;
  /** Null for a reply that only streamed text. */
  contentBlocks: ContentBlock[] | null;
  parentId: string | null;
  createdAt: string;
  /** Null until a reply has finished normally. */
  meta: MessageMeta | null;
}
