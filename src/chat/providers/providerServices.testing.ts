import { fieldsOf } from '../../../common/jsonObject';
import type { OwnKeyProviderId } from './providers';

export type ServiceId = OwnKeyProviderId;

/** How a real service differs from the others in what it accepts and how it reports errors. */
interface ProviderService {
  /** The path of its base URL. */
  path: string;
  /** Fields of a chat request that it accepts in addition to the common ones. */
  fields?: string[];
  /** Common fields that it rejects. */
  lacks?: string[];
  /** Accepts the model's thoughts with the results of tools. */
  readsThoughts?: boolean;
  /** Rejects preflight requests, and all requests with the origin of a page. */
  refusesPages?: boolean;
  refusesEmptyMessages?: boolean;
  /** Requires thoughts in every message of the model, if thinking and tools are on. */
  wantsThoughts?: boolean;
  /** Returns an error in the service's own format. */
  describe(reason: string): unknown;
}

const inError = (reason: string) => ({ error: { message: reason, type: 'invalid_request_error' } });

export const PROVIDER_SERVICES: Record<ServiceId, ProviderService> = {
  openai: {
    path: '/v1',
    fields: ['max_completion_tokens', 'reasoning_effort'],
    lacks: ['max_tokens', 'temperature'],
    describe: inError,
  },
  anthropic: { path: '', fields: ['thinking'], refusesEmptyMessages: true, describe: inError },
  google: { path: '/v1beta/openai', fields: ['reasoning_effort'], describe: (reason) => [inError(reason)] },
  xai: { path: '/v1', fields: ['reasoning_effort'], describe: (error) => ({ code: 'invalid', error }) },
  mistral: {
    path: '/v1',
    lacks: ['stream_options'],
    refusesEmptyMessages: true,
    describe: (msg) => ({ detail: [{ type: 'extra_forbidden', loc: ['body'], msg }] }),
  },
  deepseek: {
    path: '',
    fields: ['thinking', 'reasoning_effort'],
    readsThoughts: true,
    wantsThoughts: true,
    describe: inError,
  },
  kimi: {
    path: '/v1',
    fields: ['top_p', 'n', 'frequency_penalty', 'presence_penalty'],
    readsThoughts: true,
    refusesEmptyMessages: true,
    describe: inError,
  },
  qwen: { path: '/compatible-mode/v1', readsThoughts: true, refusesPages: true, describe: inError },
  volcengine: { path: '/api/v3', readsThoughts: true, refusesPages: true, describe: inError },
  minimax: {
    path: '/v1',
    fields: ['reasoning_split'],
    readsThoughts: true,
    describe: (status_msg) => ({ base_resp: { status_code: 2013, status_msg } }),
  },
  zhipu: { path: '/api/paas/v4', readsThoughts: true, describe: inError },
  siliconflow: { path: '/v1', readsThoughts: true, describe: (message) => ({ code: 20015, message, data: null }) },
};

const COMMON_FIELDS = [
  'model',
  'messages',
  'stream',
  'stream_options',
  'max_tokens',
  'temperature',
  'tools',
  'tool_choice',
];
const MESSAGE_FIELDS = ['role', 'content', 'tool_calls', 'tool_call_id'];

/**
 * Returns why the service would reject this chat request, or null. Stricter than some services: no unknown field is
 * accepted.
 */
export function findRefusal(service: ProviderService, body: Record<string, unknown>): string | null {
  const { fields = [], lacks = [], readsThoughts, refusesEmptyMessages, wantsThoughts } = service;
  const known = [...COMMON_FIELDS.filter((field) => !lacks.includes(field)), ...fields];
  const unknown = Object.keys(body).find((field) => !known.includes(field));
  if (unknown) return `Extra inputs are not permitted: ${unknown}`;
  if (body.stream !== true && body.stream_options) return 'stream_options is only allowed when stream is enabled';
  for (const message of body.messages as Record<string, unknown>[]) {
    const knownHere = [...MESSAGE_FIELDS, ...(readsThoughts ? ['reasoning_content'] : [])];
    const extra = Object.keys(message).find((field) => !knownHere.includes(field));
    if (extra) return `Extra inputs are not permitted: messages.${extra}`;
    const needsThoughts = wantsThoughts && body.tools && fieldsOf(body.thinking).type === 'enabled';
    if (needsThoughts && message.role === 'assistant' && !('reasoning_content' in message))
      return 'The reasoning_content must be passed back';
    if (refusesEmptyMessages && !message.content && !message.tool_calls) return 'Messages must have non-empty content';
  }
  return null;
}
