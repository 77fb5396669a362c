import type { ImFailure, LoadStatus } from '../imState';
import type { AgentDefinition, AgentDirect, AgentVersion, AgentVersionInput } from '../wire/agents';

// The types of the Agents store, without its actions.

/** The loaded versions of an Agent, newest first. */
export interface AgentVersionWindow {
  items: AgentVersion[];
  nextCursor: string | null;
  hasMore: boolean;
  status: LoadStatus;
  failure: ImFailure | null;
}

export interface AgentState {
  ownerId: string | null;
  status: LoadStatus;
  failure: ImFailure | null;
  definitions: Record<string, AgentDefinition>;
  definitionOrder: string[];
  nextDefinitionCursor: string | null;
  hasMoreDefinitions: boolean;
  versionWindows: Record<string, AgentVersionWindow>;
  /** The conversations with the user's own Agents by their id, with the consent given in each. */
  directByConversation: Record<string, AgentDirect>;
}

export interface AgentDefinitionActions {
  hydrate(ownerId: string, force?: boolean): Promise<void>;
  loadMoreDefinitions(): Promise<void>;
  loadAgentDetail(definitionId: string): Promise<boolean>;
  loadMoreVersions(definitionId: string): Promise<void>;
  clear(): void;
}

/** Idempotent: calls with the same `intentId` take effect once. */
export interface AgentChangeActions {
  createAgent(agent: {
    intentId: string;
    name: string;
    description: string;
    version: AgentVersionInput;
  }): Promise<string | null>;
  appendVersion(definitionId: string, version: AgentVersionInput, intentId: string): Promise<string | null>;
  activateVersion(definitionId: string, versionId: string, intentId: string): Promise<boolean>;
  setDefinitionStatus(definitionId: string, status: 'active' | 'paused'): Promise<boolean>;
}

export interface AgentDirectActions {
  createDirect(definitionId: string): Promise<string | null>;
  refreshDirect(conversationId: string): Promise<boolean>;
  consentDirect(conversationId: string): Promise<boolean>;
  activateDirect(conversationId: string): Promise<boolean>;
}

export type AgentStore = AgentState & AgentDefinitionActions & AgentChangeActions & AgentDirectActions;
export type GetAgents = () => AgentStore;
export type SetAgents = (change: Partial<AgentStore> | ((state: AgentStore) => Partial<AgentStore>)) => void;

export const INITIAL_AGENT_STATE: AgentState = {
  ownerId: null,
  status: 'idle',
  failure: null,
  definitions: {},
  definitionOrder: [],
  nextDefinitionCursor: null,
  hasMoreDefinitions: false,
  versionWindows: {},
  directByConversation: {},
};

export const EMPTY_VERSION_WINDOW: AgentVersionWindow = {
  items: [],
  nextCursor: null,
  hasMore: false,
  status: 'idle',
  failure: null,
};
