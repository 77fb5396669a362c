import type { PROVIDER_DEFAULT_BASE_URLS } from '../../chat/providers/providerBaseUrls';

export type OwnKeyProviderId = keyof typeof PROVIDER_DEFAULT_BASE_URLS;

export interface OwnKeyProvider {
  id: OwnKeyProviderId;
  /** Where the provider hands out API keys. */
  docsUrl: string;
  websiteUrl: string;
  /** How the provider's keys begin. */
  keyPlaceholder: string;
}

/** Every provider that runs on the user's own key, in the order of the settings. */
export const OWN_KEY_PROVIDERS: readonly OwnKeyProvider[] = [
  {
    id: 'openai',
    docsUrl: 'https://platform.openai.com/api-keys',
    websiteUrl: 'https://openai.com',
    keyPlaceholder: 'sk-proj-...',
  },
  {
    id: 'anthropic',
    docsUrl: 'https://console.anthropic.com/settings/keys',
    websiteUrl: 'https://anthropic.com',
    keyPlaceholder: 'sk-ant-...',
  },
  {
    id: 'google',
    docsUrl: 'https://aistudio.google.com/apikey',
    websiteUrl: 'https://ai.google.dev',
    keyPlaceholder: 'AIza...',
  },
  {
    id: 'xai',
    docsUrl: 'https://console.x.ai',
    websiteUrl: 'https://x.ai',
    keyPlaceholder: 'xai-...',
  },
  {
    id: 'mistral',
    docsUrl: 'https://console.mistral.ai/api-keys',
    websiteUrl: 'https://mistral.ai',
    keyPlaceholder: '...',
  },
  {
    id: 'deepseek',
    docsUrl: 'https://platform.deepseek.com/api_keys',
    websiteUrl: 'https://deepseek.com',
    keyPlaceholder: 'sk-...',
  },
  {
    id: 'kimi',
    docsUrl: 'https://platform.moonshot.ai/console/api-keys',
    websiteUrl: 'https://moonshot.ai',
    keyPlaceholder: 'sk-...',
  },
  {
    id: 'qwen',
    docsUrl: 'https://www.alibabacloud.com/help/en/model-studio/get-api-key',
    websiteUrl: 'https://qwen.ai',
    keyPlaceholder: 'sk-...',
  },
  {
    id: 'volcengine',
    docsUrl: 'https://console.volcengine.com/ark/region:ark+cn-beijing/apiKey',
    websiteUrl: 'https://volcengine.com',
    keyPlaceholder: 'sk-...',
  },
  {
    id: 'minimax',
    docsUrl: 'https://platform.minimax.io/user-center/basic-information/interface-key',
    websiteUrl: 'https://minimax.io',
    keyPlaceholder: 'eyJ...',
  },
  {
    id: 'zhipu',
    docsUrl: 'https://open.bigmodel.cn/usercenter/apikeys',
    websiteUrl: 'https://bigmodel.cn',
    keyPlaceholder: '...',
  },
  {
    id: 'siliconflow',
    docsUrl: 'https://cloud.siliconflow.com/account/ak',
    websiteUrl: 'https://siliconflow.com',
    keyPlaceholder: 'sk-...',
  },
];
