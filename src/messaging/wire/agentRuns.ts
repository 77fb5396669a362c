/*
 * Checks the runs of Agents, alone, in pages or attached to a message that was just sent. The
 * field rules come first; the functions then compare fields with each other, such as the status
 * with the error code, or a run with its message. A page must have distinct runs in a strict order
 * and a cursor that agrees with has_more, so that a reader can go on from its end without
 * guessing.
 */
import { inputRange, refuseReversedRange } from './agentProvenance';
import { type ImMessage, parseImMessage } from './messages';
import {
  agentId,
  and,
  boolean,
  closedRecord,
  distinct,
  exactly,
  integerFrom,
  jsonObject,
  list,
  matching,
  modelId,
  modelProvider,
  nullable,
  oneOf,
  optional,
  positiveSequence,
  type Rule,
  refuse,
  text,
  timestamp,
  type ValueOf,
} from './wireRules';

const MAX_PAGE_SIZE = 50;

export const agentRunStatus = oneOf(
  ['queued', 'running', 'completed', 'failed', 'cancelled', 'interrupted'],
  'unsupported Agent run status',
);
export type AgentRunStatus = ValueOf<typeof agentRunStatus>;

const fields = closedRecord({
  id: agentId,
  installation_id: agentId,
  definition_id: agentId,
  version_id: agentId,
  conversation_id: agentId,
  agent_actor_id: agentId,
  trigger_message_id: agentId,
  trigger_kind: oneOf(['auto', 'mention', 'manual'], 'unsupported Agent trigger kind'),
  installation_revision: positiveSequence,
  ...inputRange,
  status: agentRunStatus,
  execution_mode: exactly('cloud_managed', 'expected cloud_managed'),
  model_provider: modelProvider,
  model_id: modelId,
  output_message_id: nullable(agentId),
  input_tokens: integerFrom(0, 131_072),
  output_tokens: integerFrom(0, 32_768),
  cost_microusd: integerFrom(0, 10_000_000),
  error_code: optional(matching(/^[A-Z][A-Z0-9_]{0,63}$/, 'invalid stable Agent error code')),
  started_at: nullable(timestamp),
  finished_at: nullable(timestamp),
  created_at: timestamp,
  updated_at: timestamp,
});

/** One run of an Agent, to reply to one message. */
export type AgentRun = ValueOf<typeof fields>;

export function parseAgentRun(value: unknown, path = 'agent_run'): AgentRun {
  const run = fields(value, path);
  refuseReversedRange(run, path);
  // An error code belongs to a run that failed, was cancelled or was interrupted. Even there it
  // may be absent.
  if (run.error_code !== undefined && ['queued', 'running', 'completed'].includes(run.status)) {
    refuse(`${path}.error_code`, 'forbidden for this Agent run status');
  }
  return run;
}

/**
 * The inner check compares the ids of the runs, the outer one their trigger messages. Two runs
 * with different ids are therefore still refused if the same message triggered both.
 */
const runList: Rule<AgentRun[]> = distinct(
  distinct(
    list<AgentRun>(parseAgentRun, MAX_PAGE_SIZE, `expected at most ${MAX_PAGE_SIZE} Agent runs`),
    'duplicate Agent run',
    ({ id }) => id,
  ),
  'one trigger message cannot discover multiple Agent runs',
  ({ trigger_message_id }) => trigger_message_id,
);

const page = closedRecord({
  items: runList,
  next_cursor: and(text, 'cursor is too long', ({ length }) => length <= 2_048),
  has_more: boolean,
});
type AgentRunsPage = ValueOf<typeof page>;

/** Also checks that the newest run comes first. */
export function parseAgentRunsPage(value: unknown, path = 'agent_runs'): AgentRunsPage {
  const checked = page(value, path);
  const { items, has_more, next_cursor } = checked;
  items.forEach((run, index) => {
    const before = items[index - 1];
    // The first run has nothing before it. Equal neighbours are refused as well, because isOlder
    // needs a real difference.
    if (before && !isOlder(run, before)) {
      refuse(`${path}.items[${index}]`, 'expected strict newest-first (created_at,id) order');
    }
  });
  // An empty page that promises more is refused even with a cursor, since it would bring the
  // reader no further run.
  if (has_more && (items.length === 0 || !next_cursor)) {
    refuse(`${path}.next_cursor`, 'required while more Agent runs exist');
  }
  if (!has_more && next_cursor) refuse(`${path}.next_cursor`, 'must be empty on the terminal page');
  return checked;
}

/**
 * The id decides between runs created at the same time, with the greater one first: 'b' before 'a'
 * passes, 'a' before 'b' is refused.
 */
function isOlder(run: AgentRun, than: AgentRun): boolean {
  const difference = Date.parse(run.created_at) - Date.parse(than.created_at);
  return difference < 0 || (difference === 0 && run.id.localeCompare(than.id) < 0);
}

/** The response to a sent message: the message, and the run that it has started. */
export type ImSentMessage = ImMessage & { agent_run?: AgentRun };

export function parseImSentMessage(value: unknown, path = 'message'): ImSentMessage {
  // The run is split off so that the message rules see the message's own fields.
  const { agent_run, ...rest } = jsonObject(value, path);
  const message = parseImMessage(rest, path);
  if (agent_run !== undefined) {
    const run = parseAgentRun(agent_run, `${path}.agent_run`);
    // A valid run is not enough: it has to belong to this conversation and to have been triggered
    // by this very message.
    if (run.conversation_id !== message.conversation_id || run.trigger_message_id !== message.id) {
      refuse(`${path}.agent_run`, 'run must bind the sent message and conversation');
    }
  }
  // Returns the original object rather than the checked message, because agent_run was taken out
  // of the latter.
  return value as ImSentMessage;
}
