/*
 * Turns the events of one reply into `StreamEvent`s and keeps the state that says which blocks are
 * open. `read` picks a helper by the event's type, and the helpers for search steps and text close
 * an open thinking block before they yield anything of their own. The final event goes through
 * `end`, reached from `finish` or `readFailure`, which sets `isFinished`. Nothing resets the
 * state, so an instance serves a single reply.
 */
import { countOf, fieldsOf, listOf, textOf } from '../../../common/jsonObject';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import type { TokenUsage } from '../../foundation/records/tokenUsage';
import type { WebSource } from '../../foundation/records/webSource';
import { hostnameWithoutWww } from '../../foundation/webSearch/webSources';
import { errorReason } from './errorReason';
import { newBlockId } from './newBlockId';
import { classifyStreamError, describeBreakOff, describeEmptyReply, isFiltered, isUsedUp } from './providerRequest';

/**
 * One streamed reply of the Responses protocol. Converts its events to ours. All searches of a reply are steps of one
 * search block, which lasts from the start of the reply to the first text of the answer.
 */
export class ResponsesReply {
  isFinished = false;
  /**
   * Stays false while only whitespace has arrived, so that such a reply still counts as empty in
   * `finish`.
   */
  private hasText = false;
  private hasThoughts = false;
  private readonly startedAt = performance.now();
  private readonly searchId = newBlockId();
  private readonly reportedUrls = new Set<string>();
  /**
   * Zero until `readCompletion` fills it in, so a stream that breaks off reports no tokens.
   */
  private usage: TokenUsage = { promptTokens: 0, completionTokens: 0 };
  /**
   * Moves only from 'none' to 'open' to 'ended'. That keeps a reply to one search block: a search
   * after the first text opens no second one.
   */
  private searchState: 'none' | 'open' | 'ended' = 'none';
  /**
   * The start time of the open thinking block, or null if none is open. A reply can have several
   * such blocks, for example one before and one after a search step.
   */
  private thinkingSince: number | null = null;

  /** `label` is the provider's name in error messages. */
  constructor(private readonly label: string) {}

  *read(event: Record<string, unknown>): Generator<StreamEvent, void> {
    switch (event.type) {
      case 'response.reasoning_summary_text.delta':
      case 'response.reasoning_text.delta':
        return yield* this.readThinking(textOf(event.delta));
      case 'response.reasoning_summary_part.added':
        // A paragraph break between the parts, but not before the first one.
        if (this.thinkingSince !== null) yield { type: 'thinking_delta', text: '\n\n' };
        return;
      case 'response.output_item.added':
        return yield* this.readSearchStep(fieldsOf(event.item));
      case 'response.output_item.done':
        return yield* this.readSearchResults(fieldsOf(event.item));
      case 'response.output_text.delta':
      case 'response.refusal.delta':
        return yield* this.readText(textOf(event.delta));
      case 'response.output_text.annotation.added':
        return yield* this.reportSources([event.annotation]);
      case 'response.completed':
      case 'response.incomplete':
        return yield* this.readCompletion(fieldsOf(event.response));
      case 'response.failed':
      case 'error':
        return yield* this.readFailure(event);
      case undefined:
        // A response that isn't streamed.
        if (errorReason(event)) yield* this.readFailure(event);
        else if (event.output) yield* this.readCompletion(event);
    }
  }

  /** Ends the reply. Call this if the stream ends without a final event. */
  *finish(finishReason = ''): Generator<StreamEvent, void> {
    yield* this.closeThinking();
    yield* this.endSearch();
    const { hasText, hasThoughts, label } = this;
    // Copies the usage and adds the flag only if the reason says that the limit was reached;
    // spreading `false` adds no field.
    const usage = { ...this.usage, ...(isUsedUp(finishReason) && { isUsedUp: true as const }) };
    // A null message means that the reply counts as complete. Which check applies depends on
    // whether there was real text: thoughts alone don't make an answer.
    const message = hasText
      ? describeBreakOff(label, finishReason)
      : describeEmptyReply(label, { hasThoughts, finishReason });
    const code = isFiltered(finishReason) ? 'REFUSED' : 'UNKNOWN';
    yield* this.end(message === null ? { type: 'done', usage } : { type: 'error', message, code, usage });
  }

  *closeThinking(): Generator<StreamEvent, void> {
    if (this.thinkingSince === null) return;
    const durationMs = Math.round(performance.now() - this.thinkingSince);
    // Reset before the event is yielded, which makes a further call do nothing. Callers can
    // therefore close thinking without checking whether it is open.
    this.thinkingSince = null;
    yield { type: 'thinking_end', durationMs };
  }

  *endSearch(errorMessage?: string): Generator<StreamEvent, void> {
    // Also returns if no search ever began, so an end event has a matching start event.
    if (this.searchState !== 'open') return;
    this.searchState = 'ended';
    const durationMs = Math.round(performance.now() - this.startedAt);
    yield { type: 'web_search_end', blockId: this.searchId, durationMs, ...(errorMessage && { errorMessage }) };
  }

  private *end(event: StreamEvent): Generator<StreamEvent, void> {
    this.isFinished = true;
    yield event;
  }

  private *readThinking(text: string): Generator<StreamEvent, void> {
    if (!text) return;
    this.hasThoughts = true;
    if (this.thinkingSince === null) {
      this.thinkingSince = performance.now();
      yield { type: 'thinking_start', blockId: newBlockId() };
    }
    yield { type: 'thinking_delta', text };
  }

  private *readText(text: string): Generator<StreamEvent, void> {
    if (!text) return;
    // A delta of "\n" is passed on as text but leaves this false; "\nHi" sets it, and later deltas
    // can't unset it.
    this.hasText ||= text.trim() !== '';
    yield* this.closeThinking();
    yield* this.endSearch();
    yield { type: 'text_delta', text };
  }

  /**
   * The first search call opens the block, and later ones add to it. With the queries "a" and "b",
   * this yields a start with "a", then a query event with "b". If the first call opens a page
   * instead, the start has no query and a browse event follows.
   */
  private *readSearchStep(item: Record<string, unknown>): Generator<StreamEvent, void> {
    if (!isSearchCall(item)) return;
    yield* this.closeThinking();
    const action = fieldsOf(item.action);
    const isPageVisit = action.type === 'open_page' || action.type === 'open';
    // An empty query becomes undefined, so a later step without one adds no query event.
    const query = isPageVisit ? undefined : textOf(action.query) || undefined;

    if (this.searchState === 'none') {
      this.searchState = 'open';
      yield { type: 'web_search_start', blockId: this.searchId, query };
    } else if (query && this.searchState === 'open') {
      yield { type: 'web_search_query', blockId: this.searchId, query };
    }
    const url = textOf(action.url);
    if (isPageVisit && url) yield { type: 'web_search_browse', blockId: this.searchId, url };
  }

  /**
   * The sources are known only when the search call is done, so they are read from this event and
   * not from the one that added the step.
   */
  private *readSearchResults(item: Record<string, unknown>): Generator<StreamEvent, void> {
    if (!isSearchCall(item)) return;
    const { sources, query } = fieldsOf(item.action);
    yield* this.reportSources(listOf(sources), textOf(query) || undefined);
  }

  private *readCompletion(response: Record<string, unknown>): Generator<StreamEvent, void> {
    yield* this.closeThinking();
    const { input_tokens, output_tokens } = fieldsOf(response.usage);
    // Has to be set before `finish`, which copies it into the final event.
    this.usage = { promptTokens: countOf(input_tokens), completionTokens: countOf(output_tokens) };
    yield* this.reportSources(listOf(response.citations));
    // Takes the text from the finished response if no deltas brought any. Otherwise the answer
    // would appear twice.
    if (!this.hasText) yield* this.readText(outputText(response));
    yield* this.finish(textOf(fieldsOf(response.incomplete_details).reason));
  }

  private *readFailure(event: Record<string, unknown>): Generator<StreamEvent, void> {
    yield* this.closeThinking();
    // The reason can be in the nested response or in the event itself; the general message is the
    // last resort.
    const message = errorReason(event.response) || errorReason(event) || `${this.label} Responses stream failed`;
    // An open search ends with the same message as the reply.
    yield* this.endSearch(message);
    yield* this.end({ type: 'error', message, code: classifyStreamError(event.response ?? event) });
  }

  /** Reports each URL only once in a reply. The candidates are strings or objects with a `url`. */
  private *reportSources(candidates: unknown[], query?: string): Generator<StreamEvent, void> {
    // Sources need a block to belong to. An ended block still accepts them, because annotations
    // and citations arrive during or after the text.
    if (this.searchState === 'none') return;
    const urls = candidates.map((candidate) => textOf(candidate) || textOf(fieldsOf(candidate).url));
    // The set removes repeats within this list, the filter those reported earlier and empty URLs.
    // If "u" was reported before, ["u", "v", "v", ""] leaves ["v"].
    const newUrls = [...new Set(urls)].filter((url) => url && !this.reportedUrls.has(url));
    if (newUrls.length === 0) return;
    for (const url of newUrls) this.reportedUrls.add(url);
    yield {
      type: 'web_search_sources',
      blockId: this.searchId,
      sources: newUrls.map(toWebSource),
      ...(query && { query }),
    };
  }
}

function outputText({ output }: Record<string, unknown>): string {
  // Joins the parts of all output items in order. A refusal counts as text here, as it does when
  // it is streamed.
  return listOf(output)
    .flatMap((item) => listOf(fieldsOf(item).content).map(fieldsOf))
    .map((part) => (part.type === 'output_text' ? textOf(part.text) : textOf(part.refusal)))
    .join('');
}

function isSearchCall(item: Record<string, unknown>): boolean {
  return item.type === 'web_search_call' || item.type === 'x_search_call';
}

function toWebSource(url: string): WebSource {
  const domain = hostnameWithoutWww(url);
  return { url, title: domain, domain, faviconUrl: null, snippet: null };
}
