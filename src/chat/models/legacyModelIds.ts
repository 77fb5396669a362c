/** Retired catalogue ids, by the id that replaced them. */
const RETIRED_IDS: Record<string, string[]> = {
  'cloud-deepseek-v4-flash': ['cloud-deepseek-r1'],
  'cloud-claude-opus-4-8': ['cloud-claude-opus-4-6'],
  'cloud-gpt-5.6-sol': ['cloud-gpt-5.4', 'cloud-gpt-5.4-mini', 'cloud-gpt-5.5'],
  'cloud-grok-4.6': ['cloud-grok-4.20', 'cloud-grok-4.3'],
  'cloud-gemini-3.7-flash': ['cloud-gemini-3-flash', 'cloud-gemini-3.5-flash'],
  'cloud-gemini-3.5-flash-lite': ['cloud-gemini-3.1-flash-lite'],
  'claude-opus-4-8': ['claude-opus-4-6'],
  'gpt-5.6-sol': ['o3-mini', 'gpt-5.4', 'gpt-5.4-mini', 'gpt-5.4-nano', 'gpt-5.5', 'gpt-5.5-pro'],
  'gemini-3.1-pro-preview': ['gemini-3.1-pro'],
  'gemini-3.7-flash': ['gemini-3-flash', 'gemini-3.5-flash'],
  'gemini-3.5-flash-lite': ['gemini-3.1-flash-lite'],
  'deepseek-v4-flash': ['deepseek-v3.2'],
  'deepseek-v4-pro': ['deepseek-v3.2-reasoner'],
  'grok-4.6': ['grok-4.20', 'grok-4', 'grok-4.3'],
  'kimi-k3': ['kimi-k2-thinking', 'kimi-k2.5', 'kimi-k2.6'],
  'qwen3.8-max': ['qwen3.5-plus', 'qwen-plus', 'qwen3.7-max'],
  'qwen3.7-flash': ['qwen3.5-flash'],
  'glm-5.3': ['glm-4.7', 'glm-4.5', 'glm-5', 'glm-5.1'],
  'glm-5v-turbo': ['glm-4.6v'],
  'mistral-medium-3-5': ['devstral-small-latest', 'mistral-large-latest', 'mistral-medium-2604', 'devstral-2512'],
  'MiniMax-M3': ['minimax-m2.7'],
};

/** Maps a retired catalogue id to the current one. Case-sensitive. */
export const LEGACY_MODEL_ID_MAP: ReadonlyMap<string, string> = new Map(
  Object.entries(RETIRED_IDS).flatMap(([currentId, retiredIds]) =>
    retiredIds.map((retiredId) => [retiredId, currentId] as const),
  ),
);
