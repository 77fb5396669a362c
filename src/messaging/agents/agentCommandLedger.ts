import type { ApiEnvelope } from '../../foundation/api/apiClient';
import { sha256 } from '../../foundation/digests';
import { createImCommandId } from '../client/imRequests';
import type { AgentDefinition, AgentDirect, AgentVersionInput } from '../wire/agents';
import { compareImSequences } from '../wire/imSequences';

/** A command with the values of its first try. */
export type FrozenCommand =
  | { kind: 'definition.create'; intentId: string }
  | { kind: 'version.append'; definitionId: string; intentId: string; baseRevision: number }
  | {
      kind: 'version.activate';
      definitionId: string;
      intentId: string;
      targetVersionId: string;
      baseRevision: number;
    }
  | { kind: 'definition.status'; definitionId: string; targetStatus: 'active' | 'paused'; baseRevision: number }
  | { kind: 'direct.create'; definitionId: string }
  | {
      kind: 'direct.consent';
      conversationId: string;
      installationId: string;
      installationRevision: string;
      disclosureVersion: number;
      policyHash: string;
    }
  | { kind: 'direct.activate'; conversationId: string; installationId: string; baseRevision: string };

export interface AgentCommand<Frozen extends FrozenCommand = FrozenCommand> {
  key: string;
  idempotencyKey: string;
  frozen: Frozen;
  inFlight?: Promise<ApiEnvelope<unknown>>;
}

const REGISTRY_FULL = {
  success: false as const,
  error: {
    code: 'IM_AGENT_COMMAND_REGISTRY_FULL',
    message: 'Too many Agent commands are awaiting an authoritative result.',
  },
};

/**
 * Stores the idempotency key of each command until the cloud has clearly carried it out or refused it, so that a retry
 * can't take effect twice.
 */
export class AgentCommandLedger {
  private readonly commands = new Map<string, AgentCommand>();
  private readonly maxCommands: number;

  constructor(
    private readonly createId: () => string = createImCommandId,
    maxCommands = 128,
  ) {
    this.maxCommands = Math.max(1, maxCommands);
  }

  get size(): number {
    return this.commands.size;
  }

  /**
   * Single flight: sends the command, or joins the request that is under way. Later tries use the first one's key and
   * values.
   */
  async execute<Frozen extends FrozenCommand, Data>(
    key: string,
    freeze: () => Frozen,
    send: (command: AgentCommand<Frozen>) => Promise<ApiEnvelope<Data>>,
  ): Promise<{ command: AgentCommand<Frozen>; response: ApiEnvelope<Data> }> {
    const known = this.commands.get(key) as AgentCommand<Frozen> | undefined;
    if (!known && this.commands.size >= this.maxCommands) {
      return { command: { key, idempotencyKey: '', frozen: freeze() }, response: REGISTRY_FULL };
    }
    const command = known ?? { key, idempotencyKey: this.createId(), frozen: freeze() };
    this.commands.set(key, command);
    if (!command.inFlight) {
      const request = send(command).finally(() => {
        if (command.inFlight === request) command.inFlight = undefined;
      });
      command.inFlight = request;
    }
    return { command, response: (await command.inFlight) as ApiEnvelope<Data> };
  }

  complete(command: AgentCommand): void {
    if (this.commands.get(command.key) === command) this.commands.delete(command.key);
  }

  completeWhere(isDone: (command: FrozenCommand) => boolean): void {
    for (const command of this.commands.values()) if (isDone(command.frozen)) this.commands.delete(command.key);
  }

  recordFailure(command: AgentCommand, response: ApiEnvelope<unknown>): void {
    if (isTerminalAgentCommandFailure(response)) this.complete(command);
  }

  clear(): void {
    this.commands.clear();
  }
}

export function isTerminalAgentCommandFailure(response: ApiEnvelope<unknown>): boolean {
  if (response.success || response.error.code === 'IM_IDEMPOTENCY_KEY_REUSED') return false;
  const status = response.error.httpStatus ?? 0;
  return status >= 400 && status < 500 && ![408, 425, 429].includes(status);
}

export const agentCommandLedger = new AgentCommandLedger();

export function agentCommandKey(scope: string, kind: FrozenCommand['kind'], args: unknown[]): string {
  return `${scope}|${kind}|${JSON.stringify(args)}`;
}

/** Completes the commands that have taken effect according to this definition, even if their responses were lost. */
export function completeDefinitionCommands({ id, revision }: AgentDefinition): void {
  agentCommandLedger.completeWhere(
    (command) =>
      (command.kind === 'definition.status' || command.kind === 'version.activate') &&
      command.definitionId === id &&
      command.baseRevision < revision,
  );
}

export function completeDirectCommands({ agent_installation, consent_state, conversation }: AgentDirect): void {
  const { id, agent_id, revision } = agent_installation;
  const isHere = (command: { conversationId: string; installationId: string }) =>
    command.conversationId === conversation.id && command.installationId === id;
  agentCommandLedger.completeWhere((command) => {
    switch (command.kind) {
      case 'direct.create':
        return command.definitionId === agent_id;
      case 'direct.consent': {
        const isReached = compareImSequences(revision, command.installationRevision) >= 0;
        return isHere(command) && consent_state === 'accepted' && isReached;
      }
      case 'direct.activate':
        return isHere(command) && compareImSequences(revision, command.baseRevision) > 0;
      default:
        return false;
    }
  });
}

const HASHED_FIELDS = [
  'execution_mode',
  'model_provider',
  'model_id',
  'system_prompt',
  'context_policy',
  'memory_policy',
  'safety_policy',
  'invocation_policy',
  'budget_policy',
  'skills',
] as const;

export async function computeAgentVersionContentHash(input: AgentVersionInput): Promise<string> {
  const content = JSON.stringify(Object.fromEntries(HASHED_FIELDS.map((name) => [name, input[name]])));
  return Array.from(await sha256(content), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
