/*
 * Builds the requests for the user's own Agents and for conversations with an Agent, and ties
 * replies to what was asked. A call forms its path and options from the session, sends them
 * through apiClient, and hands the pending reply with a parser to validateImResult. Where the
 * request names an existing record, matchReply adds a comparison of the parsed reply with the
 * requested ids, so a well-formed reply about another record doesn't pass. Nothing is remembered
 * between calls: cursors, revisions and idempotency keys come from the caller.
 */
import { type ApiEnvelope, apiClient } from '../../foundation/api/apiClient';
import { withQuery } from '../../foundation/api/withQuery';
import { parseAgentRun, parseAgentRunsPage } from '../wire/agentRuns';
import {
  type AgentDirect,
  type AgentVersionInput,
  definition,
  parseAgentCreateResult,
  parseAgentDefinitionResult,
  parseAgentDirect,
  parseAgentOwnerDetail,
  parseAgentVersionCreateResult,
  parseAgentVersionResult,
  parseAgentVersionsPage,
  parseOwnedAgentsPage,
} from '../wire/agents';
import type { ImSession } from './imInstallation';
import { agentPath, conversationPath } from './imPaths';
import { buildImRequestOptions, validateImResult } from './imRequests';
import { leaveOutUnreadable } from './leaveOutUnreadable';
import { matchReply } from './matchReply';

/**
 * Combines the parser of the page with the parser of one item in its list.
 */
const readOwnedAgents = leaveOutUnreadable(parseOwnedAgentsPage, { items: definition });

interface PageQuery {
  cursor?: string;
  limit?: number;
}

/** The user's own Agents, and their versions. */
const definitionCalls = {
  ownedAgents(session: ImSession, { cursor, limit }: PageQuery = {}) {
    // The owned flag is part of the query because the path is the bare Agent path, the same one
    // createOwnedAgent posts to.
    const path = withQuery(agentPath(), { owned: true, cursor, limit });
    return validateImResult(apiClient.get(path, buildImRequestOptions(session)), readOwnedAgents);
  },

  ownedAgent(session: ImSession, definitionId: string, signal?: AbortSignal) {
    const reply = apiClient.get(agentPath(definitionId), buildImRequestOptions(session, { signal }));
    const path = 'agent_owner_detail.definition.id';
    // The reply nests the definition, so the id is compared there, and the path text names that
    // place.
    return validateImResult(
      reply,
      matchReply(parseAgentOwnerDetail, ({ definition }) => definition.id === definitionId, path),
    );
  },

  ownedAgentVersions(
    session: ImSession,
    definitionId: string,
    { cursor, limit }: PageQuery = {},
    signal?: AbortSignal,
  ) {
    const path = withQuery(agentPath(definitionId, 'versions'), { cursor, limit });
    const reply = apiClient.get(path, buildImRequestOptions(session, { signal }));
    // One version of another definition makes the whole page fail the comparison. An empty page
    // passes, since every is true for an empty list.
    const areWanted = ({ items }: { items: { definition_id: string }[] }) =>
      items.every((version) => version.definition_id === definitionId);
    return validateImResult(reply, matchReply(parseAgentVersionsPage, areWanted, 'agent_versions.items'));
  },

  ownedAgentVersion(session: ImSession, definitionId: string, versionId: string, signal?: AbortSignal) {
    const path = agentPath(definitionId, 'versions', versionId);
    const reply = apiClient.get(path, buildImRequestOptions(session, { signal }));
    // Both ids have to agree: the right version id under another definition isn't accepted.
    const parse = matchReply(
      parseAgentVersionResult,
      ({ version }) => version.definition_id === definitionId && version.id === versionId,
      'agent_version_result.version',
    );
    return validateImResult(reply, parse);
  },

  createOwnedAgent(
    session: ImSession,
    agent: { name: string; description: string; version: AgentVersionInput; idempotencyKey: string },
  ) {
    const { name, description, version } = agent;
    // Visibility is fixed here, so callers can't create anything but a private Agent.
    const body = { name, description, visibility: 'private', version };
    const options = buildImRequestOptions(session, agent);
    // There is no comparison with the request, because the new Agent's id is first known from this
    // reply.
    return validateImResult(apiClient.post(agentPath(), body, options), parseAgentCreateResult);
  },

  createOwnedAgentVersion(
    session: ImSession,
    definitionId: string,
    next: { baseRevision: number; version: AgentVersionInput; idempotencyKey: string },
  ) {
    // The base revision is the caller's, and isn't looked up here. It tells the server which state
    // of the definition the new version builds on.
    const body = { base_revision: next.baseRevision, version: next.version };
    const reply = apiClient.post(agentPath(definitionId, 'versions'), body, buildImRequestOptions(session, next));
    // The reply holds two records, and both must belong to the requested definition: the
    // definition by its own id, the version by its definition_id.
    const parse = matchReply(
      parseAgentVersionCreateResult,
      ({ definition, version }) => definition.id === definitionId && version.definition_id === definitionId,
      'agent_version_create',
    );
    return validateImResult(reply, parse);
  },

  activateOwnedAgentVersion(
    session: ImSession,
    definitionId: string,
    change: { versionId: string; baseRevision: number; idempotencyKey: string },
  ) {
    const body = { version_id: change.versionId, base_revision: change.baseRevision };
    const path = agentPath(definitionId, 'active-version');
    // Comparing the id alone would accept a definition whose active version is still the old one.
    // The reply has to show the requested version as active.
    const parse = matchReply(
      parseAgentDefinitionResult,
      ({ definition }) => definition.id === definitionId && definition.active_version_id === change.versionId,
      'agent_definition_result.definition',
      'must match activation request',
    );
    return validateImResult(apiClient.put(path, body, buildImRequestOptions(session, change)), parse);
  },

  setOwnedAgentStatus(
    session: ImSession,
    definitionId: string,
    status: 'active' | 'paused',
    change: { baseRevision: number; idempotencyKey: string },
  ) {
    // The status names the wanted result, while the path names the action that leads to it:
    // 'paused' posts to pause, and 'active' posts to resume. The reply is then compared with the
    // status, not the action.
    const path = agentPath(definitionId, status === 'paused' ? 'pause' : 'resume');
    const body = { base_revision: change.baseRevision };
    const parse = matchReply(
      parseAgentDefinitionResult,
      ({ definition }) => definition.id === definitionId && definition.status === status,
      'agent_definition_result.definition',
      'must match status request',
    );
    return validateImResult(apiClient.post(path, body, buildImRequestOptions(session, change)), parse);
  },
};

/** Conversations with an Agent: what it may do there, and its runs. */
const directCalls = {
  createAgentDirect(session: ImSession, agentId: string, idempotencyKey: string) {
    const options = buildImRequestOptions(session, { idempotencyKey });
    const reply = apiClient.post(conversationPath('agent-direct'), { agent_id: agentId }, options);
    // The conversation and installation ids aren't known before this reply, so the Agent's id is
    // what can be compared.
    const parse = matchReply(
      parseAgentDirect,
      (direct) => direct.agent_installation.agent_id === agentId,
      'agent_direct.agent_installation.agent_id',
      'must match request Agent',
    );
    return validateImResult(reply, parse);
  },

  discoverAgentDirect(session: ImSession, conversationId: string, signal?: AbortSignal) {
    const path = conversationPath(conversationId, 'agent-installation');
    // Compares the conversation alone, as the caller doesn't pass an installation id. The later
    // steps, disclosure, consent and activation, need the installation id that this reply
    // contains.
    const parse = matchReply(
      parseAgentDirect,
      ({ conversation }) => conversation.id === conversationId,
      'agent_direct.conversation.id',
    );
    return validateImResult(apiClient.get(path, buildImRequestOptions(session, { signal })), parse);
  },

  agentDirectDisclosure(session: ImSession, conversationId: string, installationId: string, signal?: AbortSignal) {
    const path = installationPath(conversationId, installationId, 'disclosure');
    const reply = apiClient.get(path, buildImRequestOptions(session, { signal }));
    return validateDirect(reply, conversationId, installationId);
  },

  consentAgentDirect(
    session: ImSession,
    conversationId: string,
    installationId: string,
    consent: { installationRevision: string; disclosureVersion: number; policyHash: string; idempotencyKey: string },
  ) {
    // States exactly what is agreed to: this revision of the installation, this version of the
    // disclosure, and this policy hash. The caller has to pass the values that belong to what the
    // user was shown.
    const body = {
      installation_revision: consent.installationRevision,
      disclosure_version: consent.disclosureVersion,
      policy_hash: consent.policyHash,
    };
    const path = installationPath(conversationId, installationId, 'consents');
    const reply = apiClient.post(path, body, buildImRequestOptions(session, consent));
    return validateDirect(reply, conversationId, installationId);
  },

  activateAgentDirect(
    session: ImSession,
    conversationId: string,
    installationId: string,
    activation: { baseRevision: string; idempotencyKey: string },
  ) {
    const path = installationPath(conversationId, installationId, 'activate');
    // Revisions of an installation are strings, unlike the numeric revisions of a definition, so
    // the two can't be mixed up unnoticed.
    const body = { base_revision: activation.baseRevision };
    const reply = apiClient.post(path, body, buildImRequestOptions(session, activation));
    return validateDirect(reply, conversationId, installationId);
  },

  agentRuns(session: ImSession, conversationId: string, { cursor, limit }: PageQuery = {}, signal?: AbortSignal) {
    const path = withQuery(conversationPath(conversationId, 'agent-runs'), { cursor, limit });
    // As with versions, a single run from another conversation fails the page, and an empty page
    // passes.
    const parse = matchReply(
      parseAgentRunsPage,
      ({ items }) => items.every((run) => run.conversation_id === conversationId),
      'agent_runs.items',
      'must match request conversation',
    );
    return validateImResult(apiClient.get(path, buildImRequestOptions(session, { signal })), parse);
  },

  agentRun(session: ImSession, conversationId: string, runId: string, signal?: AbortSignal) {
    const path = conversationPath(conversationId, 'agent-runs', runId);
    // The run's own id and its conversation must both match the path.
    const parse = matchReply(
      parseAgentRun,
      (run) => run.id === runId && run.conversation_id === conversationId,
      'agent_run',
    );
    return validateImResult(apiClient.get(path, buildImRequestOptions(session, { signal })), parse);
  },
};

/**
 * Both groups share one set of names. A call in directCalls with the same name as one in
 * definitionCalls would silently replace it.
 */
export const agentCalls = { ...definitionCalls, ...directCalls };

/**
 * Shared by the three steps on a known installation, which differ in the last part of the path.
 */
function installationPath(conversationId: string, installationId: string, action: string): string {
  return conversationPath(conversationId, 'agent-installations', installationId, action);
}

/**
 * The disclosure, consent and activation calls all answer with an AgentDirect, so they share this
 * check. The conversation and the installation must both be the requested ones, because a
 * conversation id alone wouldn't reveal a reply about another installation.
 */
function validateDirect(
  reply: Promise<ApiEnvelope<unknown>>,
  conversationId: string,
  installationId: string,
): Promise<ApiEnvelope<AgentDirect>> {
  const isWanted = ({ conversation, agent_installation }: AgentDirect) =>
    conversation.id === conversationId && agent_installation.id === installationId;
  return validateImResult(reply, matchReply(parseAgentDirect, isWanted, 'agent_direct'));
}
