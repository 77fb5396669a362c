/*
 * Lets a test play the model by hand. Installing it registers a provider and a matching
 * configuration in the models store; each completion request then opens a stream that the test
 * finds by its text and feeds with events. Events are queued, so they can be sent before or while
 * the stream is read.
 */
import type { CompletionRequest, LLMProvider } from '../foundation/records/llmProvider';
import type { ModelDescriptor } from '../foundation/records/model';
import type { StreamEvent } from '../foundation/records/streamEvent';
import { useModelsStore } from './models/modelsStore';
import { providerRegistry } from './providers/providerRegistry';

export const SCRIPTED_MODEL: ModelDescriptor = {
  id: 'gpt-test',
  displayName: 'GPT Test',
  provider: 'openai',
  source: 'api-key',
  maxTokens: 1000,
  supportsVision: true,
};

export const DONE: StreamEvent = { type: 'done', usage: { promptTokens: 3, completionTokens: 5 } };
export const say = (text: string): StreamEvent => ({ type: 'text_delta', text });

/** A stream that the test controls. Like a real one, it ends with an error when it is aborted. */
class LiveStream {
  private readonly events: StreamEvent[] = [];
  /**
   * Does nothing until a reader waits, so sending early only fills the queue.
   */
  private wake = () => {};

  constructor(readonly request: CompletionRequest) {
    request.signal?.addEventListener('abort', () => {
      this.send({ type: 'error', message: 'Request aborted', code: 'ABORTED' });
    });
  }

  send(...events: StreamEvent[]): void {
    // Queues the events before waking the reader, which would otherwise find nothing.
    this.events.push(...events);
    this.wake();
  }

  async *read(): AsyncGenerator<StreamEvent, void> {
    for (;;) {
      const event = this.events.shift();
      if (event) yield event;
      // Ends after the first final event, so anything queued behind it is never delivered.
      if (event?.type === 'done' || event?.type === 'error') return;
      if (!event) {
        // Nothing is awaited between finding the queue empty and setting the wake function, so no
        // event can slip through unnoticed.
        await new Promise<void>((resolve) => {
          this.wake = resolve;
        });
      }
    }
  }
}

/** Registers a provider whose streams the test controls, with an API key that makes its models usable. */
export function installScriptedProvider(id: string, more: Partial<LLMProvider> = {}) {
  const streams: LiveStream[] = [];
  const provider: LLMProvider = {
    id,
    displayName: id,
    streamCompletion(request) {
      // The stream is recorded as soon as it is requested, even before anyone reads it.
      const stream = new LiveStream(request);
      streams.push(stream);
      return stream.read();
    },
    listModels: async () => [],
    testConnection: async () => true,
    ...more,
  };
  providerRegistry.register(provider);
  const config = { provider: id, apiKey: 'key', baseUrl: null, isVerified: true };
  useModelsStore.setState((state) => ({ providerConfigs: { ...state.providerConfigs, [id]: config } }));
  return {
    streams,
    /** Returns the stream of the newest request that contains the text. */
    streamAbout(text: string): LiveStream {
      // Compares with the request as JSON, where quotes and line breaks are escaped.
      const stream = streams.findLast(({ request }) => JSON.stringify(request).includes(text));
      if (!stream) throw new Error(`No request mentions "${text}"`);
      return stream;
    },
  };
}
