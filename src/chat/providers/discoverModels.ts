import { fieldsOf, type JsonObject, listOf, parseJson, parseJsonObject, textOf } from '../../../common/jsonObject';
import { USER_AGENT_HEADER } from '../../../common/userAgentHeader';
import { isWebBuild } from '../../foundation/device/runtime';
import type { DiscoveredModel } from '../../foundation/records/model';
import { MODEL_CATALOG } from '../models/modelCatalog';
import { discoveredModelCapabilities, readableModelName } from './discoveredModelTraits';
import { errorReason } from './errorReason';
import { GEMINI_API_BASE_URL } from './providerBaseUrls';
import { browserAccessHeaders, withoutKey, withVersion } from './providerRequest';
import { shouldHideDiscoveredModel } from './shouldHideDiscoveredModel';

const TIMEOUT_MS = 5000;

interface DiscoveryRequest {
  provider: string;
  apiKey: string;
  /** The user's own base URL, or the provider's default. */
  baseUrl: string;
}

interface DiscoveryResult {
  success: boolean;
  /** Empty on failure. */
  models: DiscoveredModel[];
  error?: string;
}

/** Requests the provider's list of models, and returns the chat models that can be offered. Never rejects. */
export async function discoverModels(request: DiscoveryRequest): Promise<DiscoveryResult> {
  const { provider, apiKey } = request;
  const fail = (error: string) => ({ success: false, models: [], error: withoutKey(error, apiKey) });
  const { url, headers } = modelsRequest(request);
  try {
    const reply = await fetch(url, {
      headers: { ...headers, [isWebBuild() ? 'User-Agent' : USER_AGENT_HEADER]: 'Quorvanel-ModelDiscovery/1.0' },
      // A redirect would send the key to another address.
      redirect: 'error',
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    const answer = await reply.text();
    if (!reply.ok) return fail(describeFailure(reply, answer));
    const body = parseJsonObject(answer);
    if (!body) return fail('Failed to parse API response as JSON');
    return { success: true, models: toDiscoveredModels(provider, readModelIds(provider, body)) };
  } catch (error) {
    const { name, message } = error as Error;
    if (name === 'TimeoutError') return fail(`Request timeout (models API took longer than ${TIMEOUT_MS}ms)`);
    return fail(`Model discovery failed: ${message}`);
  }
}

function modelsRequest({ provider, apiKey, baseUrl }: DiscoveryRequest): {
  url: string;
  headers: Record<string, string>;
} {
  const base = baseUrl.replace(/\/+$/, '');
  if (provider === 'google') {
    // By default, a page has only the first 50 models. The key is in a header, because the browser logs the URLs of
    // failed requests.
    return { url: `${GEMINI_API_BASE_URL}/models?pageSize=1000`, headers: { 'x-goog-api-key': apiKey } };
  }
  const url = `${withVersion(base)}/models`;
  if (provider === 'anthropic') {
    const headers = { 'x-api-key': apiKey, 'anthropic-version': '2023-06-01', ...browserAccessHeaders(url) };
    return { url, headers };
  }
  return { url, headers: { Authorization: `Bearer ${apiKey}` } };
}

function describeFailure({ status, statusText }: Response, answer: string): string {
  const detail = errorReason(parseJson(answer)) || statusText || 'Unknown error';
  const isRefusedKey = status === 401 || status === 403;
  return `${isRefusedKey ? 'Invalid or expired API key' : 'API request failed'} (${status}): ${detail}`;
}

function readModelIds(provider: string, body: JsonObject): string[] {
  const ids =
    provider === 'google' && Array.isArray(body.models)
      ? body.models.map((model) => textOf(fieldsOf(model).name).replace(/^models\//, ''))
      : listOf(body.data).map((model) => textOf(fieldsOf(model).id));
  return ids.filter((id) => id !== '');
}

/**
 * Keeps one model for each readable name in a folder: the one with the shortest id, which has no release in it. The
 * folder is part of the name only if there are others of that name.
 */
function toDiscoveredModels(provider: string, modelIds: string[]): DiscoveredModel[] {
  const idByPlace = new Map<string, string>();
  for (const modelId of modelIds) {
    if (shouldHideDiscoveredModel(provider, modelId)) continue;
    const place = `${folderOf(modelId)}/${readableModelName(modelId)}`;
    const kept = idByPlace.get(place);
    if (kept === undefined || modelId.length < kept.length) idByPlace.set(place, modelId);
  }
  const kept = [...idByPlace.values()];
  const builtIn = MODEL_CATALOG.filter((model) => model.source === 'api-key' && model.provider === provider);
  const names = [...builtIn.map(({ displayName }) => displayName), ...kept.map(readableModelName)];
  return kept.map((modelId) => {
    const name = readableModelName(modelId);
    // Of the path of a file, the beginning would hide the difference in a narrow menu.
    const folder = names.indexOf(name) === names.lastIndexOf(name) ? '' : folderOf(modelId).replace(/^\/.*\//, '');
    return {
      modelId,
      displayName: folder ? `${name} (${folder})` : name,
      contextWindow: 0,
      capabilities: discoveredModelCapabilities(modelId),
    };
  });
}

function folderOf(modelId: string): string {
  return modelId.slice(0, Math.max(0, modelId.lastIndexOf('/')));
}
