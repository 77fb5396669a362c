/*
 * Looks up an Agent's active version among its stored versions, and also gives undefined when a
 * loaded window lacks it.
 */
import type { AgentDefinition, AgentVersion } from '../../wire/agents';
import { useImAgentStore } from '../agentStore';

/** Undefined until the Agent's versions are loaded. */
export function useActiveVersion({ id, active_version_id: activeId }: AgentDefinition): AgentVersion | undefined {
  return useImAgentStore((state) => state.versionWindows[id]?.items.find((version) => version.id === activeId));
}
