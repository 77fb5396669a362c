/*
 * Sends a real chat message through the store to local HTTP servers that answer with an error, and
 * checks the text that ends up in the reply. Each round registers the provider with another base
 * URL, so the whole path from the HTTP status to the visible message is covered.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import { useChatStore } from '../chatStore';
import { MODEL_CATALOG } from '../models/modelCatalog';
import { useModelsStore } from '../models/modelsStore';
import { registerConfiguredProviders } from '../providers/providerFactory';

const servers: Server[] = [];
afterEach(() => servers.forEach((server) => void server.close()));

async function answerWith(status: number, body: string): Promise<string> {
  const server = createServer((_, response) => response.writeHead(status).end(body));
  servers.push(server);
  // Port 0 lets the system pick a free port, so the address can be read only once the server is
  // listening.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

test('a wrong key, a used-up quota and a network error show different messages', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const model = MODEL_CATALOG.find((it) => it.source === 'api-key' && it.provider === 'deepseek');
  const reasons: (string | undefined)[] = [];
  const addresses = [
    await answerWith(401, '{"error":{"message":"Incorrect API key provided."}}'),
    await answerWith(429, '{"error":{"message":"You exceeded your current quota."}}'),
    'http://127.0.0.1:9',
  ];
  // The rounds run one after another because they share the global stores. Clearing the selected
  // conversation keeps a round from continuing the previous one.
  for (const baseUrl of addresses) {
    const config = { provider: 'deepseek', apiKey: 'secret-key', baseUrl, isVerified: true };
    registerConfiguredProviders([config]);
    useModelsStore.setState({ providerConfigs: { deepseek: config } });
    useChatStore.setState({ currentModel: model, selectedConversationId: null });
    await useChatStore.getState().sendMessage('Hi');
    // The last message is the reply, which holds the error text once `sendMessage` has resolved.
    reasons.push(useChatStore.getState().currentMessages().at(-1)?.content);
  }
  expect(reasons).toEqual([
    'Error: Incorrect API key provided.',
    'Error: You exceeded your current quota.',
    expect.stringMatching(/^Error: Network error: /),
  ]);
});
