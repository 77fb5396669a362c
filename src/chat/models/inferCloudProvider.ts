/** The first rule that fits a model's id names the family that made it. */
const MODEL_FAMILIES: [idPattern: RegExp, provider: string][] = [
  [/^gpt|^o1|^o3|gpt-image/, 'openai'],
  [/claude/, 'anthropic'],
  [/nano-banana|gemini.*-image|-image.*gemini/, 'nano-banana'],
  [/gemini/, 'google'],
  [/grok/, 'xai'],
  [/deepseek/, 'deepseek'],
  [/kimi|moonshot/, 'kimi'],
  [/doubao/, 'doubao'],
  [/glm/, 'zhipu'],
  [/qwen/, 'qwen'],
];

/** Names under which a server may list a provider. */
const SERVER_PROVIDER_NAMES: Record<string, string[]> = {
  openai: ['openai', 'gpt'],
  anthropic: ['anthropic', 'bedrock', 'claude'],
  google: ['google', 'gemini'],
  xai: ['xai', 'grok'],
  deepseek: ['deepseek'],
  kimi: ['kimi', 'moonshot'],
  doubao: ['doubao'],
  volcengine: ['volcengine', 'ark'],
  zhipu: ['zhipu', 'glm'],
  qwen: ['qwen', 'dashscope', 'alibaba'],
  minimax: ['minimax'],
  mistral: ['mistral'],
  meta: ['meta'],
  siliconflow: ['siliconflow'],
};

/** The provider key of the product's own models. */
const OWN_PROVIDER = 'zibbo';

/** The provider key of a cloud model. Its id decides first, because one service resells the models of many makers. */
export function inferCloudProvider(serverProvider: string | undefined, modelId: string): string {
  const id = modelId.toLowerCase();
  const family = MODEL_FAMILIES.find(([pattern]) => pattern.test(id));
  if (family) return family[1];
  const name = (serverProvider ?? '').toLowerCase();
  const known = Object.entries(SERVER_PROVIDER_NAMES).find(([, names]) => names.includes(name));
  return known?.[0] ?? OWN_PROVIDER;
}
