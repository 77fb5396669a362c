/** The open conversation with its message field. */
export function ConversationView(): React.ReactNode {
  throw new Error('ConversationView is not built yet');
}
