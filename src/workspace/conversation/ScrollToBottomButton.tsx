import { MessageNavButtons } from './MessageNavButtons';
import './ScrollToBottomButton.css';

interface ScrollToBottomButtonProps {
  /** Whether the end is out of sight. */
  showBottom: boolean;
  /** Whether the user is scrolling, or was until a moment ago. */
  active: boolean;
  onScrollToBottom: () => void;
}

/** Scrolls back to the newest message. Visible only during scrolling and shortly after it. */
export function ScrollToBottomButton({ showBottom, active, onScrollToBottom }: ScrollToBottomButtonProps) {
  if (!showBottom) return null;
  return (
    <div className={active ? 'qv-conversation-scroll-nav is-active' : 'qv-conversation-scroll-nav'}>
      <MessageNavButtons direction="down" onClick={onScrollToBottom} ariaLabel="Scroll to bottom" />
    </div>
  );
}
