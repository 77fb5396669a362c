import { createHash, randomUUID } from 'node:crypto';
import {
  type AgentDefinition,
  type AgentDirect,
  type AgentVersion,
  type AgentVersionInput,
  parseAgentCreateResult,
  parseAgentVersionInput,
} from '../../src/messaging/wire/agents';
import { ApiFailure, textOf } from '../http';
import { agentRunsNow } from './askAgent';
import { openConversation } from './conversationChanges';
import { tell, tellMembers } from './feed';
import { type ImCall, type ImRoute, knownConversation, limitOf, refuseOldRevision } from './imCall';
import { addParticipant, type Conversation, type ImData, type StoredAgent } from './imData';
import { conversationView } from './views';

const MAX_PAGE = 100;

export const agentRoutes: Record<string, ImRoute> = {
  'GET /v1/agents': ({ im, me, url }) => {
    const own = [...im.agents.values()].filter(({ ownerId }) => ownerId === me).reverse();
    return page(
      own.map(({ definition }) => definition),
      url,
    );
  },

  'POST /v1/agents': (call) => {
    const { body, im, me } = call;
    const now = new Date().toISOString();
    const name = textOf(body.name);
    const id = randomUUID();
    const version = newVersion(id, 1, parseAgentVersionInput(body.version));
    const definition: AgentDefinition = {
      id,
      name,
      description: textOf(body.description),
      visibility: 'private',
      status: 'active',
      active_version_id: version.id,
      revision: 1,
      created_at: now,
      updated_at: now,
    };
    const participant = addParticipant(im, { kind: 'agent', displayName: name, handle: null, accountId: null });
    im.agents.set(id, { ownerId: me, participantId: participant.id, definition, versions: [version] });
    definitionChanged(call, definition, 'created', version.id);
    return parseAgentCreateResult({ definition, version, actor_id: participant.id });
  },

  'GET /v1/agents/:definition': (call) => {
    const { definition, versions } = knownAgent(call);
    const { items, next_cursor, has_more } = page([...versions].reverse(), call.url);
    return { definition, versions: items, next_versions_cursor: next_cursor, versions_has_more: has_more };
  },

  'GET /v1/agents/:definition/versions': (call) => page([...knownAgent(call).versions].reverse(), call.url),

  'GET /v1/agents/:definition/versions/:version': (call) => ({ version: knownVersion(call, textOf(call.params[1])) }),

  'POST /v1/agents/:definition/versions': (call) => {
    const agent = knownAgent(call);
    refuseOldRevision(call.body.base_revision, agent.definition.revision);
    const version = newVersion(
      agent.definition.id,
      agent.versions.length + 1,
      parseAgentVersionInput(call.body.version),
    );
    agent.versions.push(version);
    const definition = change(call, agent, {}, 'version_created', version.id);
    return { definition, version };
  },

  'PUT /v1/agents/:definition/active-version': (call) => {
    const agent = knownAgent(call);
    refuseOldRevision(call.body.base_revision, agent.definition.revision);
    const before = agent.versions.find(({ id }) => id === agent.definition.active_version_id);
    const version = knownVersion(call, textOf(call.body.version_id));
    const definition = change(call, agent, { active_version_id: version.id }, 'active_version_changed', version.id);
    for (const conversation of call.im.conversations.values()) {
      if (conversation.agentDirect?.installation.agent_id !== definition.id) continue;
      followVersion(call, conversation, version, before !== undefined && costsTheSame(before, version));
    }
    return { definition };
  },

  'POST /v1/agents/:definition/pause': (call) => setStatus(call, 'paused'),
  'POST /v1/agents/:definition/resume': (call) => setStatus(call, 'active'),

  'POST /v1/im/conversations/agent-direct': (call) => {
    const { body, im, me } = call;
    const agent = im.agents.get(textOf(body.agent_id));
    if (agent?.ownerId !== me || !agent.definition.active_version_id)
      throw new ApiFailure(404, 'NOT_FOUND', 'No such Agent');
    const known = [...im.conversations.values()].find(
      ({ agentDirect, members }) => agentDirect?.installation.agent_id === agent.definition.id && members.has(me),
    );
    if (known) return directView(im, known, me, false);
    const now = new Date().toISOString();
    const conversation = openConversation(im, 'direct', [{ id: me }, { id: agent.participantId }]);
    conversation.agentDirect = {
      installation: {
        id: randomUUID(),
        agent_id: agent.definition.id,
        agent_actor_id: agent.participantId,
        pinned_version_id: agent.definition.active_version_id,
        invocation_mode: 'auto',
        context_start_timeline_seq: '1',
        state: 'paused',
        revision: '1',
        created_at: now,
        updated_at: now,
      },
      hasConsent: false,
    };
    directChanged(call, conversation, 'agent_direct_created');
    return directView(im, conversation, me, true);
  },

  'GET /v1/im/conversations/:id/agent-installation': (call) => knownDirectView(call),
  'GET /v1/im/conversations/:id/agent-installations/:installation/disclosure': (call) => knownDirectView(call),

  'POST /v1/im/conversations/:id/agent-installations/:installation/consents': (call) => {
    const { conversation, direct } = knownDirect(call);
    refuseOldRevision(call.body.installation_revision, Number(direct.installation.revision));
    const { disclosure } = directView(call.im, conversation, call.me, false);
    if (call.body.policy_hash !== disclosure.policy_hash)
      throw new ApiFailure(409, 'REVISION_CONFLICT', 'Read it again');
    if (!direct.hasConsent) {
      direct.hasConsent = true;
      directChanged(call, conversation, 'agent_direct_consent_accepted');
    }
    return knownDirectView(call);
  },

  'POST /v1/im/conversations/:id/agent-installations/:installation/activate': (call) => {
    const { conversation, direct } = knownDirect(call);
    refuseOldRevision(call.body.base_revision, Number(direct.installation.revision));
    if (!direct.hasConsent) throw new ApiFailure(409, 'IM_AGENT_CONSENT_REQUIRED');
    renewInstallation(conversation, { state: 'active' });
    directChanged(call, conversation, 'agent_direct_activated');
    return knownDirectView(call);
  },

  'GET /v1/im/conversations/:id/agent-runs': (call) => {
    const newestFirst = agentRunsNow(call.im, knownDirect(call).conversation);
    const start = Number(call.url.searchParams.get('cursor') ?? 0) || 0;
    const end = start + limitOf(call.url, 50);
    const hasMore = end < newestFirst.length;
    return { items: newestFirst.slice(start, end), next_cursor: hasMore ? String(end) : '', has_more: hasMore };
  },

  'GET /v1/im/conversations/:id/agent-runs/:run': (call) => {
    const run = agentRunsNow(call.im, knownDirect(call).conversation).find(({ id }) => id === call.params[1]);
    if (!run) throw new ApiFailure(404, 'NOT_FOUND', 'No such run');
    return run;
  },
};

function page<Row>(rows: Row[], url: URL) {
  const start = Number(url.searchParams.get('cursor') ?? 0) || 0;
  const end = start + limitOf(url, MAX_PAGE);
  return {
    items: rows.slice(start, end),
    next_cursor: end < rows.length ? String(end) : '',
    has_more: end < rows.length,
  };
}

function knownAgent({ im, me, params }: ImCall): StoredAgent {
  const agent = im.agents.get(textOf(params[0]));
  if (agent?.ownerId !== me) throw new ApiFailure(404, 'NOT_FOUND', 'No such Agent');
  return agent;
}

function knownVersion(call: ImCall, id: string): AgentVersion {
  const version = knownAgent(call).versions.find((it) => it.id === id);
  if (!version) throw new ApiFailure(404, 'NOT_FOUND', 'No such version');
  return version;
}

function newVersion(definitionId: string, number: number, input: AgentVersionInput): AgentVersion {
  return {
    id: randomUUID(),
    definition_id: definitionId,
    version_number: number,
    content_hash: createHash('sha256').update(JSON.stringify(input)).digest('hex'),
    ...input,
    created_at: new Date().toISOString(),
  };
}

type ChangeReason = 'created' | 'version_created' | 'active_version_changed' | 'active' | 'paused';

function change(
  call: ImCall,
  agent: StoredAgent,
  changes: Partial<AgentDefinition>,
  reason: ChangeReason,
  versionId?: string,
): AgentDefinition {
  const { definition } = agent;
  const updatedAt = new Date().toISOString();
  agent.definition = { ...definition, ...changes, revision: definition.revision + 1, updated_at: updatedAt };
  definitionChanged(call, agent.definition, reason, versionId);
  return agent.definition;
}

function definitionChanged(
  { cloud, im, me }: ImCall,
  { id, revision }: AgentDefinition,
  reason: ChangeReason,
  versionId?: string,
): void {
  tell(cloud, im, me, {
    type: 'im.agent.changed',
    aggregateType: 'agent_definition',
    aggregateId: id,
    aggregateVersion: String(revision),
    payload: { definition_id: id, ...(versionId && { version_id: versionId }), revision, reason },
  });
}

function setStatus(call: ImCall, status: 'active' | 'paused') {
  const agent = knownAgent(call);
  refuseOldRevision(call.body.base_revision, agent.definition.revision);
  return { definition: change(call, agent, { status }, status) };
}

/** A new version needs a new consent only when it asks another model, or may cost more. */
function followVersion(call: ImCall, conversation: Conversation, version: AgentVersion, keepsConsent: boolean): void {
  const direct = conversation.agentDirect;
  if (!direct) return;
  direct.hasConsent = direct.hasConsent && keepsConsent;
  renewInstallation(conversation, {
    pinned_version_id: version.id,
    state: direct.hasConsent ? direct.installation.state : 'paused',
  });
  directChanged(call, conversation, keepsConsent ? 'agent_direct_activated' : 'agent_direct_created');
}

function costsTheSame(a: AgentVersion, b: AgentVersion): boolean {
  const terms = ({ model_provider, model_id, budget_policy }: AgentVersion) =>
    JSON.stringify([model_provider, model_id, Object.entries(budget_policy).sort()]);
  return terms(a) === terms(b);
}

function renewInstallation(conversation: Conversation, changes: Partial<AgentDirect['agent_installation']>): void {
  const direct = conversation.agentDirect;
  if (!direct) return;
  const revision = String(Number(direct.installation.revision) + 1);
  direct.installation = { ...direct.installation, ...changes, revision, updated_at: new Date().toISOString() };
}

function directChanged({ cloud, im }: ImCall, conversation: Conversation, reason: string): void {
  const installation = conversation.agentDirect?.installation;
  if (!installation) return;
  tellMembers(cloud, im, conversation, {
    aggregateVersion: installation.revision,
    payload: {
      conversation_id: conversation.id,
      installation_id: installation.id,
      definition_id: installation.agent_id,
      revision: installation.revision,
      reason,
    },
  });
}

function knownDirect(call: ImCall) {
  const { conversation } = knownConversation(call);
  const direct = conversation.agentDirect;
  if (!direct) throw new ApiFailure(404, 'NOT_FOUND', 'No Agent is here');
  return { conversation, direct };
}

const knownDirectView = (call: ImCall) => directView(call.im, knownDirect(call).conversation, call.me, false);

function directView(im: ImData, conversation: Conversation, me: string, isNew: boolean): AgentDirect {
  const direct = conversation.agentDirect;
  const agent = im.agents.get(direct?.installation.agent_id ?? '');
  const version = agent?.versions.find(({ id }) => id === direct?.installation.pinned_version_id);
  if (!direct || !version) throw new ApiFailure(404, 'NOT_FOUND', 'No such Agent');
  const policy = {
    version: 1,
    pinned_version_id: version.id,
    execution_mode: 'cloud_managed',
    model_provider: version.model_provider,
    model_id: version.model_id,
    invocation_mode: 'auto',
    permissions: { read_messages: true, send_messages: true, use_skills: false },
    context_start_timeline_seq: direct.installation.context_start_timeline_seq,
    payer: 'invoker',
    memory_mode: 'none',
    uses_skills: false,
    budget_policy: version.budget_policy,
  } as const;
  return {
    conversation: conversationView(im, conversation, me) as AgentDirect['conversation'],
    agent_installation: direct.installation,
    disclosure: { ...policy, policy_hash: createHash('sha256').update(JSON.stringify(policy)).digest('hex') },
    consent_state: direct.hasConsent ? 'accepted' : 'required',
    created: isNew,
  };
}
