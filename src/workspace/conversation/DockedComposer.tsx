import { type Ref, useRef } from 'react';
import { ChatComposer } from '../../composer/ChatComposer';
import { AiDisclaimer } from '../../composer/notices/AiDisclaimer';
import { useWritingFocus } from './useWritingFocus';
import './DockedComposer.css';

interface DockedComposerProps {
  ref?: Ref<HTMLDivElement>;
  className?: string;
  /** In place of the composer's own. */
  placeholder?: string;
}

/** The message field at the foot of a chat. The conversation shows through its glass, but not beside the line below. */
export function DockedComposer({ ref, className, placeholder }: DockedComposerProps) {
  const column = useRef<HTMLDivElement>(null);
  useWritingFocus(column, { isReady: true });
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
