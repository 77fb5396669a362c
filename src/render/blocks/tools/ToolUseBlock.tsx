/*
 * Renders a tool call as a button with an icon, a label and a mark for its status. The open state
 * lives here, and `ToolInputView` is mounted only while it is true, so the arguments aren't parsed
 * before the user asks for them.
 */
import { memo, useState } from 'react';
import { ConnectorLogo } from '../../../connectors/ConnectorLogo';
import type { ToolUseContentBlock } from '../../../foundation/records/contentBlock';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { TypingDots } from '../../../kit/TypingDots';
import { ToolIcon } from './ToolIcon';
import { ToolInputView } from './ToolInputView';
import '../replySteps.css';
import './ToolUseBlock.css';

/** Shows a tool call: a single line that opens to show the arguments. */
export const ToolUseBlock = memo(function ToolUseBlock({ block }: { block: ToolUseContentBlock }) {
  // An empty `input` disables the button, since there is nothing to open. A `connectorSlug`
  // replaces the category icon with a logo, but `category` still decides how the arguments are
  // presented.
  const { category, connectorSlug, label, input, status } = block;
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div>
      <button
        type="button"
        className={`qv-reply-step qv-tool-use is-${status}`}
        aria-expanded={input ? isOpen : undefined}
        disabled={!input}
        onClick={() => setIsOpen(!isOpen)}
      >
        {connectorSlug ? <ConnectorLogo logoId={connectorSlug} size={16} /> : <ToolIcon category={category} />}
        <span className="qv-truncate">{label}</span>
        {status === 'running' && <TypingDots size={4} color="var(--text-info)" />}
        {status === 'complete' && <AppIcon name="check" size={14} color="var(--text-success)" />}
        {status === 'error' && <AppIcon name="close" size={14} color="var(--text-danger)" />}
      </button>
      {isOpen && <ToolInputView category={category} input={input} />}
    </div>
  );
});
