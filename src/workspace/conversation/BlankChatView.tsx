/** An empty chat, with the message field where an open conversation has it. */
export function BlankChatView(): React.ReactNode {
  throw new Error('BlankChatView is not built yet');
}
