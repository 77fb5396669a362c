/*
 * Adds a running block for a tool call, and on its result closes that block and adds a second one
 * with the output. Both events derive the same block id from the call's id, which links the result
 * to its call and to its step time.
 */
import type { ContentBlock, ToolUseContentBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { t } from '../../i18n/translate';
import { blocksForAppend, changeLastBlock } from './contentBlockChanges';
import type { StepTimes } from './stepTimes';

type ToolEvent = Extract<StreamEvent, { type: `tool_${string}` }>;

export function isToolEvent(event: StreamEvent): event is ToolEvent {
  return event.type === 'tool_call' || event.type === 'tool_result';
}

/** Returns the reply's blocks after a tool was called or has returned its result. */
export function foldToolEvent(reply: Message, event: ToolEvent, steps: StepTimes): ContentBlock[] | null {
  const blockId = `tool-${event.toolCallId}`;
  if (event.type === 'tool_call') {
    const { toolName, connectorSlug, input } = event;
    steps.begin(blockId);
    return [
      ...blocksForAppend(reply),
      {
        type: 'tool_use',
        blockId,
        toolName,
        category: 'mcp',
        connectorSlug,
        input,
        label: toolLabel(connectorSlug, toolName),
        status: 'running',
      },
    ];
  }
  const { output, isError } = event;
  const isItsCall = (block: ContentBlock): block is ToolUseContentBlock =>
    block.type === 'tool_use' && block.blockId === blockId;
  const blocks = changeLastBlock(reply.contentBlocks, isItsCall, (call) => ({
    ...call,
    status: isError ? 'error' : 'complete',
  }));
  // A result that arrives before any block is dropped. Once there are blocks, it is added even if
  // its call is unknown.
  if (!blocks?.length) return blocks;
  const durationMs = steps.end(blockId);
  return [
    ...blocks,
    { type: 'tool_result', blockId: `${blockId}-result`, toolId: blockId, output, isError, durationMs },
  ];
}

/**
 * Joins the parts that aren't empty: `files` and `find` give `files · find`, an empty slug gives
 * just `find`, and two empty parts give the generic label.
 */
export function toolLabel(connectorSlug: string, toolName: string): string {
  return [connectorSlug, toolName].filter(Boolean).join(' · ') || t('connectors.tool.generic');
}
