import { DockedComposer } from './DockedComposer';

/** An empty chat, with the message field where an open conversation has it. */
export function BlankChatView() {
  return <DockedComposer />;
}
