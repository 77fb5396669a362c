import { userActor } from './actors';
import { compareImSequences } from './imSequences';
import {
  agentId,
  closedRecord,
  exactly,
  modelId,
  modelProvider,
  positiveSequence,
  type Rule,
  refuse,
  rule,
  type ValueOf,
} from './wireRules';

/** The part of the conversation that an Agent has read. */
export const inputRange = {
  input_from_timeline_seq: positiveSequence,
  input_through_timeline_seq: positiveSequence,
};

export function refuseReversedRange(
  range: { input_from_timeline_seq: string; input_through_timeline_seq: string },
  path: string,
): void {
  if (compareImSequences(range.input_through_timeline_seq, range.input_from_timeline_seq) < 0) {
    refuse(`${path}.input_through_timeline_seq`, 'must not precede context start');
  }
}

const fields = closedRecord({
  definition_id: agentId,
  version_id: agentId,
  version_number: positiveSequence,
  run_id: agentId,
  invoker: userActor,
  model_provider: modelProvider,
  model_id: modelId,
  ...inputRange,
  payer: exactly('invoker', 'expected invoker'),
  skills: rule<[]>('P0 Agent messages cannot expose Skills', (value) => Array.isArray(value) && value.length === 0),
});

/** Which Agent wrote a message, for which user, with which model and from which part of the conversation. */
export type AgentProvenance = ValueOf<typeof fields>;

export const agentProvenance: Rule<AgentProvenance> = (value, path) => {
  const checked = fields(value, path);
  refuseReversedRange(checked, path);
  return checked;
};
