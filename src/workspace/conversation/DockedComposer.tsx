import { type Ref, useRef } from 'react';
import { ChatComposer } from '../../composer/ChatComposer';
import { AiDisclaimer } from '../../composer/notices/AiDisclaimer';
import { useWritingFocus } from '../../kit/useWritingFocus';
import './DockedComposer.css';

interface DockedComposerProps {
  ref?: Ref<HTMLDivElement>;
  className?: string;
  /** Replaces the composer's own placeholder. */
  placeholder?: string;
}

/**
 * The message field at the bottom of a chat. The conversation is visible through its glass, but not around the
 * disclaimer below.
 */
export function DockedComposer({ ref, className, placeholder }: DockedComposerProps) {
  const column = useRef<HTMLDivElement>(null);
  useWritingFocus(column);
  return (
    <div ref={ref} className={['qv-bottom-docked-composer', className].filter(Boolean).join(' ')}>
      <div ref={column} className="qv-docked-composer-column">
        <ChatComposer placeholderOverride={placeholder} />
      </div>
      <div className="qv-docked-composer-foot">
        <AiDisclaimer />
      </div>
    </div>
  );
}
