import { fieldsOf } from '../../foundation/jsonObject';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import type { TokenUsage } from '../../foundation/records/tokenUsage';
import { countOf, listOf, textOf } from './jsonValue';

export interface StreamedToolCall {
  id: string;
  name: string;
  arguments: string;
  /** Gemini wants it back with the result. */
  thoughtSignature?: string;
}

/** One streamed reply of the chat-completions protocol: turns its chunks into events and collects what it says. */
export class ChatReply {
  text = '';
  reasoning = '';
  usage: TokenUsage = { promptTokens: 0, completionTokens: 0 };
  private readonly callByIndex = new Map<number, StreamedToolCall>();
  private isThinking = false;
  private thinkingCount = 0;

  constructor(private readonly thinkingId: string) {}

  /** The tools that the model wants to use. */
  get toolCalls(): StreamedToolCall[] {
    return [...this.callByIndex.values()].filter((call) => call.name !== '');
  }

  *read(chunk: Record<string, unknown>): Generator<StreamEvent, void> {
    if (chunk.usage) {
      const { prompt_tokens, completion_tokens } = fieldsOf(chunk.usage);
      this.usage = { promptTokens: countOf(prompt_tokens), completionTokens: countOf(completion_tokens) };
    }
    for (const choice of listOf(chunk.choices)) {
      const { delta, finish_reason } = fieldsOf(choice);
      yield* this.readDelta(fieldsOf(delta));
      if (finish_reason) yield* this.closeThinking();
    }
  }

  *closeThinking(): Generator<StreamEvent, void> {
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

  private *readDelta(delta: Record<string, unknown>): Generator<StreamEvent, void> {
    const reasoning = textOf(delta.reasoning_content);
    if (reasoning) {
      yield* this.openThinking();
      this.reasoning += reasoning;
      yield { type: 'thinking_delta', text: reasoning };
    }
    const text = textOf(delta.content);
    if (text) {
      yield* this.closeThinking();
      this.text += text;
      yield { type: 'text_delta', text };
    }
    for (const [position, call] of listOf(delta.tool_calls).entries()) this.readToolCall(fieldsOf(call), position);
  }

  /** A call arrives in pieces that share an index. */
  private readToolCall(piece: Record<string, unknown>, position: number): void {
    const index = typeof piece.index === 'number' ? piece.index : position;
    const call = this.callByIndex.get(index) ?? { id: '', name: '', arguments: '' };
    const tool = fieldsOf(piece.function);
    const { thought_signature } = fieldsOf(fieldsOf(piece.extra_content).google);
    this.callByIndex.set(index, {
      id: textOf(piece.id) || call.id,
      name: textOf(tool.name) || call.name,
      arguments: call.arguments + textOf(tool.arguments),
      thoughtSignature: textOf(thought_signature) || call.thoughtSignature,
    });
  }
}
