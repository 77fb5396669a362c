import { MessageNavButtons } from './MessageNavButtons';
import './ScrollToBottomButton.css';

interface ScrollToBottomButtonProps {
  /** The end is out of sight. */
  showBottom: boolean;
  /** The reader scrolls, or did a moment ago. */
  active: boolean;
  onScrollToBottom: () => void;
}

/** The way back to the newest message, in sight only while the reader moves about. */
export function ScrollToBottomButton({ showBottom, active, onScrollToBottom }: ScrollToBottomButtonProps) {
  if (!showBottom) return null;
  return (
    <div className={active ? 'qv-conversation-scroll-nav is-active' : 'qv-conversation-scroll-nav'}>
      <MessageNavButtons direction="down" onClick={onScrollToBottom} ariaLabel="Scroll to bottom" />
    </div>
  );
}
