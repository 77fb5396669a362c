import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { useImAgentStore } from '../agentStore';

interface AgentMarkProps {
  /** The provider of its model. A generic icon is shown until that is known. */
  provider: string | undefined;
  size: number;
}

/** The ring that marks an Agent, with the logo of its model's provider. */
export function AgentMark({ provider, size }: AgentMarkProps) {
  const iconSize = Math.round(size * 0.56);
  return (
    <span className="qv-avatar qv-avatar--agent" aria-hidden style={{ width: size, height: size }}>
      {provider ? <ProviderIcon provider={provider} size={iconSize} /> : <AppIcon name="agent" size={iconSize} />}
    </span>
  );
}

/** The same for an Agent in a conversation, where only its actor id is known. */
export function AgentActorMark({ actorId, size }: { actorId: string; size: number }) {
  const provider = useImAgentStore(
    ({ directByConversation }) =>
      Object.values(directByConversation).find(({ agent_installation: it }) => it.agent_actor_id === actorId)
        ?.disclosure.model_provider,
  );
  return <AgentMark provider={provider} size={size} />;
}
