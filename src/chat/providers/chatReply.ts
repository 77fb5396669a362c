import { countOf, fieldsOf, listOf, textOf } from '../../../common/jsonObject';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import type { TokenUsage } from '../../foundation/records/tokenUsage';
import { LeadingThoughts } from './leadingThoughts';
import { isUsedUp } from './providerRequest';

export interface StreamedToolCall {
  id: string;
  name: string;
  arguments: string;
  /** Must be sent back to Gemini with the tool's result. */
  thoughtSignature?: string;
}

/** One streamed reply of the chat-completions protocol. Converts its chunks to events, and collects its content. */
export class ChatReply {
  text = '';
  /** The thoughts, which the provider needs again with the results of its tools. */
  reasoning = '';
  finishReason = '';
  private tokens = { promptTokens: 0, completionTokens: 0 };
  private readonly calls: StreamedToolCall[] = [];
  private readonly callByIndex = new Map<number, StreamedToolCall>();
  private readonly leadingThoughts = new LeadingThoughts();
  private isThinking = false;
  private thinkingCount = 0;

  constructor(private readonly thinkingId: string) {}

  /** The tools that the model has called. */
  get toolCalls(): StreamedToolCall[] {
    return this.calls.filter((call) => call.name !== '');
  }

  /** Whether the reply has no answer text, however its stream ended. */
  get isEmpty(): boolean {
    return this.text.trim() === '';
  }

  get hasThoughts(): boolean {
    return this.thinkingCount > 0;
  }

  get usage(): TokenUsage {
    return { ...this.tokens, ...(isUsedUp(this.finishReason) && { isUsedUp: true }) };
  }

  *read(chunk: Record<string, unknown>): Generator<StreamEvent, void> {
    if (chunk.usage) {
      const { prompt_tokens, completion_tokens } = fieldsOf(chunk.usage);
      this.tokens = { promptTokens: countOf(prompt_tokens), completionTokens: countOf(completion_tokens) };
    }
    for (const choice of listOf(chunk.choices)) {
      // A reply that isn't streamed has a `message` instead.
      const { delta, message, finish_reason } = fieldsOf(choice);
      yield* this.readDelta(fieldsOf(delta ?? message));
      if (!finish_reason) continue;
      this.finishReason = textOf(finish_reason);
      yield* this.end();
    }
  }

  /** Call this when the stream has ended. Yields text that was held back, and closes open thinking. */
  *end(): Generator<StreamEvent, void> {
    const { thought, text } = this.leadingThoughts.end();
    yield* this.think(thought);
    yield* this.say(text);
    yield* this.closeThinking();
  }

  private *closeThinking(): Generator<StreamEvent, void> {
    if (!this.isThinking) return;
    this.isThinking = false;
    yield { type: 'thinking_end', durationMs: 0 };
  }

  private *openThinking(): Generator<StreamEvent, void> {
    if (this.isThinking) return;
    this.isThinking = true;
    this.thinkingCount++;
    const isFirst = this.thinkingCount === 1;
    yield { type: 'thinking_start', blockId: isFirst ? this.thinkingId : `${this.thinkingId}-${this.thinkingCount}` };
  }

  private *think(thought: string): Generator<StreamEvent, void> {
    if (!thought) return;
    yield* this.openThinking();
    yield { type: 'thinking_delta', text: thought };
  }

  private *say(text: string): Generator<StreamEvent, void> {
    if (!text) return;
    yield* this.closeThinking();
    this.text += text;
    yield { type: 'text_delta', text };
  }

  private *readDelta(delta: Record<string, unknown>): Generator<StreamEvent, void> {
    const thought = textOf(delta.reasoning_content) || textOf(delta.reasoning);
    const reasoning = thought || this.newReasoningDetails(delta.reasoning_details);
    this.reasoning += reasoning;
    yield* this.think(reasoning);
    yield* this.readContent(delta.content);
    yield* this.say(textOf(delta.refusal));
    for (const [position, call] of listOf(delta.tool_calls).entries()) this.readToolCall(fieldsOf(call), position);
  }

  /** The content is a string, or a list of parts of which some are thoughts. */
  private *readContent(content: unknown): Generator<StreamEvent, void> {
    if (typeof content === 'string') {
      const { thought, text } = this.leadingThoughts.read(content);
      yield* this.think(thought);
      yield* this.say(text);
    }
    for (const part of listOf(content).map(fieldsOf)) {
      if (part.type === 'thinking') yield* this.think(textOf(part.thinking) || joinTexts(part.thinking));
      else yield* this.say(textOf(part.text));
    }
  }

  /** Some servers repeat the earlier thoughts in each chunk. */
  private newReasoningDetails(details: unknown): string {
    const text = joinTexts(details);
    return this.reasoning && text.startsWith(this.reasoning) ? text.slice(this.reasoning.length) : text;
  }

  /** A call arrives in pieces with the same index. Gemini uses one index for several calls, each with its own id. */
  private readToolCall(piece: Record<string, unknown>, position: number): void {
    const index = typeof piece.index === 'number' ? piece.index : position;
    const tool = fieldsOf(piece.function);
    const { thought_signature } = fieldsOf(fieldsOf(piece.extra_content).google);
    const id = textOf(piece.id);
    const name = textOf(tool.name);
    let call = this.callByIndex.get(index);
    if (!call || (id && name && call.id && id !== call.id)) {
      call = { id: '', name: '', arguments: '' };
      this.calls.push(call);
      this.callByIndex.set(index, call);
    }
    call.id = id || call.id;
    call.name = name || call.name;
    call.arguments += textOf(tool.arguments);
    call.thoughtSignature = textOf(thought_signature) || call.thoughtSignature;
  }
}

function joinTexts(parts: unknown): string {
  return listOf(parts)
    .map((part) => textOf(fieldsOf(part).text))
    .join('');
}
