export function AgentPage(_props: { definitionId: string }) {
  return null;
}
