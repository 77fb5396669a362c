import type { Ref } from 'react';
import { AiDisclaimer } from '../../composer/AiDisclaimer';
import { ChatComposer } from '../../composer/ChatComposer';
import './DockedComposer.css';

/** The message field at the foot of a chat. The conversation shows through its glass, but not beside the line below. */
export function DockedComposer({ ref, className }: { ref?: Ref<HTMLDivElement>; className?: string }) {
  return (
    <div ref={ref} className={['qv-bottom-docked-composer', className].filter(Boolean).join(' ')}>
      <div className="qv-docked-composer-column">
        <ChatComposer />
      </div>
      <div className="qv-docked-composer-foot">
        <AiDisclaimer />
      </div>
    </div>
  );
}
