/*
 * Checks how switched-off features affect dependent ones, and that unusable input yields the
 * defaults.
 */
import { expect, test } from 'vitest';
import { DEFAULT_ACCOUNT_FEATURES, parseAccountFeatures } from './accountFeatures';

test('a feature is on only if the features it depends on are on', () => {
  const allOn = {
    enabled: true,
    media_enabled: true,
    groups_enabled: true,
    agents_enabled: true,
    agent_execution_enabled: true,
    agent_groups_enabled: true,
  };
  // Turning agents off also turns off agent execution and, through it, agent groups, while media
  // and groups stay on.
  const withoutAgents = parseAccountFeatures({ messages: { ...allOn, agents_enabled: false } });
  expect(withoutAgents.messages).toEqual({
    enabled: true,
    mediaEnabled: true,
    groupsEnabled: true,
    agentsEnabled: false,
    agentExecutionEnabled: false,
    agentGroupsEnabled: false,
  });
  expect(Object.values(parseAccountFeatures({ messages: allOn }).messages)).not.toContain(false);
  // The string 'true' doesn't count as true, and without `enabled` the rest is off too.
  expect(parseAccountFeatures({ messages: { ...allOn, enabled: 'true' } })).toEqual(DEFAULT_ACCOUNT_FEATURES);
  expect(parseAccountFeatures({ messages: [allOn] })).toEqual(DEFAULT_ACCOUNT_FEATURES);
  expect(parseAccountFeatures(undefined)).toEqual(DEFAULT_ACCOUNT_FEATURES);
});
