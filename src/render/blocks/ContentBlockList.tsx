import type { ContentBlock } from '../../foundation/records/contentBlock';
import { parseCodeFences } from '../markdown/syntax/codeFences';
import { TextBlockView } from './TextBlockView';
import { ThinkingBlock } from './ThinkingBlock';
import { ToolResultBlock } from './tools/ToolResultBlock';
import { ToolUseBlock } from './tools/ToolUseBlock';
import { WebSearchBlock } from './WebSearchBlock';
import './ContentBlockList.css';

interface ContentBlockListProps {
  blocks: readonly ContentBlock[];
  /** Whether the reply is being written now. */
  isStreaming: boolean;
  /** Whether the reply was cut off. */
  isCutOff?: boolean;
  messageId?: string;
  conversationId?: string;
  /** Shows artifacts as cards and drawings instead of code. */
  artifactCards?: boolean;
}

/** Shows the steps of a reply in the order in which the model took them. */
export function ContentBlockList({ blocks, isCutOff, ...rest }: ContentBlockListProps) {
  let fenceCount = 0;
  let previousText = '';
  return (
    <div className="qv-content-blocks">
      {blocks.map((block) => {
        if (block.type === 'text') {
          // Counts only the fences of earlier texts: the last text may be long and growing, and doesn't need its own
          // count.
          fenceCount += parseCodeFences(previousText).length;
          previousText = block.text;
        }
        return (
          <ContentBlockView
            key={block.blockId}
            block={block}
            fenceIndexBase={fenceCount}
            isCutOff={isCutOff && block === blocks.at(-1)}
            {...rest}
          />
        );
      })}
    </div>
  );
}

interface ContentBlockViewProps extends Omit<ContentBlockListProps, 'blocks'> {
  block: ContentBlock;
  fenceIndexBase: number;
}

function ContentBlockView({ block, isStreaming, ...rest }: ContentBlockViewProps) {
  switch (block.type) {
    case 'thinking':
      return <ThinkingBlock block={block} isCutOff={rest.isCutOff} />;
    case 'web_search':
      return <WebSearchBlock block={block} isStreaming={isStreaming} messageId={rest.messageId} />;
    case 'text':
      return block.text ? (
        <TextBlockView text={block.text} activelyStreaming={isStreaming && block.isStreaming} {...rest} />
      ) : null;
    case 'tool_use':
      return <ToolUseBlock block={block} />;
    case 'tool_result':
      return <ToolResultBlock block={block} />;
    case 'committee':
      return null; // Has its own view.
    default:
      block satisfies never; // Ignores block types of later versions.
      return null;
  }
}
