import type { AgentDefinition, AgentVersion } from '../wire/agents';
import { completeDefinitionCommands } from './agentCommandLedger';
import {
  ImAgentOwnerStateProtocolError,
  mergeAgentDefinitions,
  mergeAgentVersions,
  orderAgentDefinitions,
} from './agentRecords';
import { claimTicket } from './agentScope';
import { type AgentState, EMPTY_VERSION_WINDOW, type SetAgents } from './agentState';
import { pendingDefinitionInvalidations } from './ownerInvalidations';

/** Runs a write. If its records contradict the stored ones, changes nothing but the failure, and returns false. */
export function writeChecked(set: SetAgents, write: () => void): boolean {
  try {
    write();
    return true;
  } catch (error) {
    if (!(error instanceof ImAgentOwnerStateProtocolError)) throw error;
    set({ failure: { code: 'IM_PROTOCOL_INVALID' } });
    return false;
  }
}

/** Returns the state with the definition from a response, and with its version if there is one. */
export function withDefinition(
  state: AgentState,
  definition: AgentDefinition,
  version: AgentVersion | null,
  ticket: number,
): Partial<AgentState> {
  const { id } = definition;
  const definitions = mergeAgentDefinitions(state.definitions, [definition]);
  const known = { definitions, definitionOrder: orderAgentDefinitions(definitions), failure: null };
  if (!version || pendingDefinitionInvalidations.has(id)) return known;
  const window = state.versionWindows[id] ?? EMPTY_VERSION_WINDOW;
  const settled = claimTicket(`versions:${id}`, ticket) && { status: 'ready' as const, failure: null };
  const items = mergeAgentVersions(window.items, [version]);
  return { ...known, versionWindows: { ...state.versionWindows, [id]: { ...window, ...settled, items } } };
}

export function completeHeld({ definitions }: AgentState, id: string): void {
  const definition = definitions[id];
  if (definition) completeDefinitionCommands(definition);
}
