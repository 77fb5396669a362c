/*
 * Turns an untyped cloud response into a complete set of message feature flags. Each flag is
 * computed from the ones it depends on, so the result can't contradict itself.
 */
import { fieldsOf, isJsonObject } from '../../../common/jsonObject';

export interface AccountFeatures {
  readonly messages: {
    readonly enabled: boolean;
    readonly mediaEnabled: boolean;
    readonly groupsEnabled: boolean;
    readonly agentsEnabled: boolean;
    readonly agentExecutionEnabled: boolean;
    readonly agentGroupsEnabled: boolean;
  };
}

/**
 * Frozen because the parser hands out this same object rather than a copy.
 */
export const DEFAULT_ACCOUNT_FEATURES: AccountFeatures = Object.freeze({
  messages: Object.freeze({
    enabled: false,
    mediaEnabled: false,
    groupsEnabled: false,
    agentsEnabled: false,
    agentExecutionEnabled: false,
    agentGroupsEnabled: false,
  }),
});

/** Parses the cloud's response. A feature is on only if the features it depends on are on, too. */
export function parseAccountFeatures(value: unknown): AccountFeatures {
  const { messages } = fieldsOf(value);
  if (!isJsonObject(messages)) return DEFAULT_ACCOUNT_FEATURES;

  // Only a literal true counts; a missing field, 1 or 'true' leaves the feature off.
  const enabled = messages.enabled === true;
  const groupsEnabled = enabled && messages.groups_enabled === true;
  const agentsEnabled = enabled && messages.agents_enabled === true;
  const agentExecutionEnabled = agentsEnabled && messages.agent_execution_enabled === true;
  // Agent groups need both branches: with groups on but agents off, execution is off and so are
  // agent groups.
  return {
    messages: {
      enabled,
      mediaEnabled: enabled && messages.media_enabled === true,
      groupsEnabled,
      agentsEnabled,
      agentExecutionEnabled,
      agentGroupsEnabled: groupsEnabled && agentExecutionEnabled && messages.agent_groups_enabled === true,
    },
  };
}
