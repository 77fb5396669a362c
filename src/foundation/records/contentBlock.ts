/*
 * Describes the steps that make up a stored assistant reply, told apart by their `type`. Tool
 * results point back to their tool use by id. The structure is recursive: a committee block holds
 * answers and a summary, which can have blocks of their own.
 */
import type { TokenUsage } from './tokenUsage';
import type { WebSource } from './webSource';

export interface TextContentBlock {
  type: 'text';
  blockId: string;
  /**
   * Spaces and line breaks at the ends matter, because the message's content joins these texts
   * without a break.
   */
  text: string;
  isStreaming: boolean;
}

export interface ThinkingContentBlock {
  type: 'thinking';
  blockId: string;
  text: string;
  isStreaming: boolean;
  /** 0 while streaming. */
  durationMs: number;
}

/**
 * A step can't fail by itself: only the status of the whole block has "error".
 */
type WebSearchStepStatus = 'running' | 'done';

export type WebSearchStep =
  | { kind: 'search'; status: WebSearchStepStatus; query?: string; sources: WebSource[] }
  | { kind: 'browse'; status: WebSearchStepStatus; url: string; title?: string };

export interface WebSearchContentBlock {
  type: 'web_search';
  version: 2;
  blockId: string;
  steps: WebSearchStep[];
  queries: string[];
  sources: WebSource[];
  status: 'searching' | 'complete' | 'error';
  durationMs: number;
  errorMessage: string | null;
}

export interface ToolUseContentBlock {
  type: 'tool_use';
  blockId: string;
  toolName: string;
  category: 'mcp';
  connectorSlug: string;
  /** The arguments as JSON text. */
  input: string;
  label: string;
  status: 'running' | 'complete' | 'error';
}

export interface ToolResultContentBlock {
  type: 'tool_result';
  blockId: string;
  /** The `blockId` of its tool use. */
  toolId: string;
  output: string;
  isError: boolean;
  durationMs: number;
}

export interface CommitteeBlockResponse {
  responseId: string;
  modelId: string;
  modelDisplayName: string;
  provider: string;
  /**
   * There is no running state: `finalCommitteeResponseStatus` turns whatever isn't "complete" or
   * "error" into "stopped".
   */
  status: 'complete' | 'error' | 'stopped';
  content: string;
  contentBlocks: ContentBlock[] | null;
  errorMessage: string | null;
  vote: 'up' | 'down' | null;
  bookmarked: boolean;
  usage: TokenUsage | null;
  startedAt: string;
  completedAt: string | null;
}

interface CommitteeBlockSummary {
  /**
   * Unlike an answer, a summary can't be "stopped", so the two statuses aren't interchangeable.
   */
  status: 'idle' | 'complete' | 'error';
  content: string;
  contentBlocks: ContentBlock[] | null;
  summarizerModelId: string | null;
  summarizerDisplayName: string | null;
  summarizerProvider: string | null;
  errorMessage: string | null;
  usage: TokenUsage | null;
}

/** One committee turn: several models answered one prompt. It is the only block of its message. */
export interface CommitteeBlock {
  type: 'committee';
  version: 1;
  blockId: string;
  sessionId: string;
  prompt: string;
  responses: CommitteeBlockResponse[];
  summary: CommitteeBlockSummary;
  createdAt: string;
}

/** One step of an assistant reply. The texts of the text blocks, joined in order, equal the message's content. */
export type ContentBlock =
  | TextContentBlock
  | ThinkingContentBlock
  | WebSearchContentBlock
  | ToolUseContentBlock
  | ToolResultContentBlock
  | CommitteeBlock;
