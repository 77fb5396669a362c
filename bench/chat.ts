/*
 * Measures how long the chat store takes over one piece of text in a streamed reply, with 0, 1,000
 * and 100,000 messages already in the conversation. `sendMessage` runs the store's own path, but
 * the reply comes from a provider registered here, whose generator notes the time of each event in
 * `costsMs`. The loop empties that array before each reply and sorts it afterwards, so the rounds
 * have to run one after the other.
 */
import { performance } from 'node:perf_hooks';
import { useChatStore } from '../src/chat/chatStore';
import { useMemoryStore } from '../src/chat/memories/memoryStore';
import { newMessage } from '../src/chat/messageRecords';
import { useModelsStore } from '../src/chat/models/modelsStore';
import { providerRegistry } from '../src/chat/providers/providerRegistry';
import type { ModelDescriptor } from '../src/foundation/records/model';
import type { StreamEvent } from '../src/foundation/records/streamEvent';

const EVENTS = 20_000;
const MODEL: ModelDescriptor = {
  id: 'bench',
  displayName: 'Bench',
  provider: 'bench',
  source: 'api-key',
  maxTokens: 1000,
  supportsVision: false,
};

const costsMs: number[] = [];

/**
 * Thinking, then text: a reply with blocks, which is the slower case. The store handles each event while `yield` waits.
 */
async function* reply(): AsyncGenerator<StreamEvent, void> {
  yield { type: 'thinking_start', blockId: 't' };
  yield { type: 'thinking_end', durationMs: 1 };
  for (let index = 0; index < EVENTS; index++) {
    const start = performance.now();
    yield { type: 'text_delta', text: 'some more words ' };
    // Reached only when the store asks for the next event, so the span covers its work on this
    // one. The pause below lies outside the span.
    costsMs.push(performance.now() - start);
    // Real events arrive with pauses, in which the timers of the store run.
    if (index % 50 === 0) await new Promise((resolve) => setTimeout(resolve));
  }
  yield { type: 'done', usage: { promptTokens: 0, completionTokens: 0 } };
}

providerRegistry.register({
  id: 'bench',
  displayName: 'Bench',
  streamCompletion: reply,
  listModels: async () => [],
  testConnection: async () => true,
});
/**
 * The id `bench` ties together the model, the provider and this configuration, and has to be the
 * same in all three.
 */
const config = { provider: 'bench', apiKey: 'key', baseUrl: null, isVerified: true };
useModelsStore.setState({ providerConfigs: { bench: config } });
useMemoryStore.setState({ learningPaused: true });

for (const historyLength of [0, 1000, 100_000]) {
  useChatStore.setState({ currentModel: MODEL });
  const id = useChatStore.getState().createConversation();
  const history = Array.from({ length: historyLength }, (_, index) =>
    newMessage({
      conversationId: id,
      role: index % 2 === 0 ? 'user' : 'assistant',
      modelId: index % 2 === 0 ? null : MODEL.id,
      content: 'A message of the history. '.repeat(10),
      createdAt: '2026-01-01T00:00:00.000Z',
    }),
  );
  // Replaces the whole map, so the history of the previous round is gone and can't weigh on this
  // one.
  useChatStore.setState({ messagesMap: { [id]: history } });
  // Empties the array in place, as `reply` pushes to this same one.
  costsMs.length = 0;
  await useChatStore.getState().sendMessage('Go on');
  costsMs.sort((a, b) => a - b);
  // Reads from the sorted costs: of 20,000, a share of 0.5 takes index 9,999, 0.999 takes 19,979
  // and 1 the last.
  const at = (share: number) => `${(costsMs[Math.floor((costsMs.length - 1) * share)] ?? 0).toFixed(3)} ms`;
  console.log(
    `${String(historyLength).padStart(7)} messages before: median ${at(0.5)}, 99.9 % under ${at(0.999)}, dearest ${at(1)}`,
  );
}
