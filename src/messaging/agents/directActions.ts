/*
 * Starts a chat with an Agent and takes it through consent and activation. The steps build on each
 * other: consent is due while it is `required`, activation once it is `accepted`, and both need
 * the installation to be paused. Commands go through the ledger, and their responses, like those
 * of a refresh, end in `take`, which stores the record before anyone relies on it. The result of a
 * step is read from the stored record and not from the bare response.
 */
import type { ApiEnvelope } from '../../foundation/api/apiClient';
import { imApi } from '../client/imApi';
import { isAgentDirect, messagesFeatures } from '../conversationList';
import { useImStore } from '../imStore';
import type { AgentDirect } from '../wire/agents';
import {
  type AgentCommand,
  agentCommandKey,
  agentCommandLedger,
  completeDirectCommands,
  type FrozenCommand,
} from './agentCommandLedger';
import {
  type AgentOwnerScope,
  agentFailureOf,
  isAgentOwnerScopeCurrent,
  resolveAgentOwnerScope,
  withAgentSignal,
} from './agentScope';
import type { AgentDirectActions, GetAgents, SetAgents } from './agentState';
import { applyAgentDirectRecord } from './applyAgentDirectRecord';
import { pendingDirectInvalidations } from './ownerInvalidations';

export function directActions(set: SetAgents, get: GetAgents): AgentDirectActions {
  /** Stores the record of a response. Returns it as it is stored then, or null if that failed. */
  function take(scope: AgentOwnerScope, reply: ApiEnvelope<AgentDirect>): AgentDirect | null {
    // Comes first, so that a late failure isn't shown to another owner.
    if (!isAgentOwnerScopeCurrent(scope, get().ownerId)) return null;
    if (!reply.success) {
      set({ failure: agentFailureOf(reply) });
      return null;
    }
    if (!applyAgentDirectRecord(set, get, scope, reply.data)) return null;
    // Read back, because storing merges the record with what was known, and the merged state is
    // what callers must judge.
    return get().directByConversation[reply.data.conversation.id] ?? null;
  }

  async function carryOut<Frozen extends FrozenCommand>(
    scope: AgentOwnerScope,
    args: unknown[],
    frozen: Frozen,
    send: (command: AgentCommand<Frozen>) => Promise<ApiEnvelope<AgentDirect>>,
  ): Promise<AgentDirect | null> {
    const key = agentCommandKey(scope.session.scope, frozen.kind, args);
    const { command, response } = await agentCommandLedger.execute(key, () => frozen, send);
    agentCommandLedger.recordFailure(command, response);
    // Creating a chat doesn't run the Agent and is exempt. For the other commands the feature is
    // checked again, since it can be switched off during the request; the response is then not
    // stored.
    const needsExecution = frozen.kind !== 'direct.create';
    if (needsExecution && !messagesFeatures().agentExecutionEnabled) return null;
    const record = take(scope, response);
    // Left open if the record couldn't be stored, so that the ledger doesn't take an unseen result
    // for done.
    if (record) agentCommandLedger.complete(command);
    return record;
  }

  /** Returns the chat with the Agent if its consent has this state and the Agent is still paused for it. */
  function heldDirect(id: string, consent: AgentDirect['consent_state']) {
    const scope = resolveAgentOwnerScope(get().ownerId);
    const direct = get().directByConversation[id];
    // Without a stored record the comparison is false, so the second half never reads from
    // undefined.
    const isDue = direct?.consent_state === consent && direct.agent_installation.state === 'paused';
    return scope && isDue && messagesFeatures().agentExecutionEnabled ? { scope, direct } : null;
  }

  return {
    async createDirect(definitionId) {
      const scope = resolveAgentOwnerScope(get().ownerId);
      // The definition must be loaded already; an unknown id sends nothing.
      if (!scope || !get().definitions[definitionId]) return null;
      // Looks for a chat whose installation belongs to this Agent, so that a second call returns
      // the existing conversation and sends no request.
      const known = Object.values(get().directByConversation).find(
        ({ agent_installation }) => agent_installation.agent_id === definitionId,
      );
      if (known) {
        // The stored chat proves that an earlier create succeeded, even if its response got lost.
        completeDirectCommands(known);
        return known.conversation.id;
      }
      const record = await carryOut(
        scope,
        [definitionId],
        { kind: 'direct.create', definitionId },
        ({ idempotencyKey }) => imApi.createAgentDirect(scope.session, definitionId, idempotencyKey),
      );
      return record?.conversation.id ?? null;
    },

    async refreshDirect(id) {
      const scope = resolveAgentOwnerScope(get().ownerId);
      // The conversation must be known to Messages as an Agent chat. A record in the Agent store
      // isn't required, so this also loads the first one.
      if (!scope || !isAgentDirect(useImStore.getState().conversations[id])) return false;
      const { session } = scope;
      // The stored record is asked first, then the announced change. If neither knows the
      // installation, the request has to discover it from the conversation alone.
      const installationId =
        get().directByConversation[id]?.agent_installation.id ?? pendingDirectInvalidations.get(id)?.installation_id;
      const reply = await withAgentSignal((signal) =>
        installationId
          ? imApi.agentDirectDisclosure(session, id, installationId, signal)
          : imApi.discoverAgentDirect(session, id, signal),
      );
      return take(scope, reply) !== null;
    },

    async consentDirect(id) {
      const held = heldDirect(id, 'required');
      if (!held) return false;
      const { scope, direct } = held;
      // Consent applies to exactly what the stored record discloses, so installation, revision,
      // disclosure version and policy hash are all frozen together.
      const { id: installationId, revision } = direct.agent_installation;
      const { version, policy_hash } = direct.disclosure;
      const frozen = {
        kind: 'direct.consent' as const,
        conversationId: id,
        installationId,
        installationRevision: revision,
        disclosureVersion: version,
        policyHash: policy_hash,
      };
      // The same values form the key. If the disclosure goes from version 1 to 2, the next consent
      // is a new command and not a repeat of the one given to version 1.
      const args = [id, installationId, revision, version, policy_hash];
      // The request reads from `command.frozen`, so a repeat sends what was frozen with the
      // command, whatever the store holds by then.
      const record = await carryOut(scope, args, frozen, (command) =>
        imApi.consentAgentDirect(scope.session, id, installationId, {
          ...command.frozen,
          idempotencyKey: command.idempotencyKey,
        }),
      );
      // A missing record gives undefined here and therefore false.
      return record?.consent_state === 'accepted';
    },

    async activateDirect(id) {
      // Null until consent is accepted, so this can't overtake `consentDirect`. It is null again
      // once the installation is active.
      const held = heldDirect(id, 'accepted');
      if (!held) return false;
      const { scope, direct } = held;
      const { id: installationId, revision: baseRevision } = direct.agent_installation;
      const frozen = { kind: 'direct.activate' as const, conversationId: id, installationId, baseRevision };
      // The revision is in the key, so a try after the installation has changed counts as a new
      // command.
      const record = await carryOut(scope, [id, installationId, baseRevision], frozen, (command) =>
        imApi.activateAgentDirect(scope.session, id, installationId, {
          baseRevision: command.frozen.baseRevision,
          idempotencyKey: command.idempotencyKey,
        }),
      );
      // Both are needed: an active installation without accepted consent doesn't count as
      // activated.
      return record?.consent_state === 'accepted' && record.agent_installation.state === 'active';
    },
  };
}
