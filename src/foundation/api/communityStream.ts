/*
 * Requests an AI reply to a discussion and turns the response's event stream into typed events.
 * `streamAIReply` first rules out responses that aren't streams, then passes each piece of data
 * through `readFrame`, which compares it with the identity of the previous frame. Only a "done"
 * event makes the end of the stream a normal one; otherwise the generator throws a
 * `CommunityStreamError`.
 */
import { isJsonObject } from '../../../common/jsonObject';
import { parseWithPlainNames } from '../../../common/plainName';
import { apiClient } from './apiClient';
import { createEventStreamParser, readParsed } from './eventStream';

export class CommunityStreamError extends Error {
  override readonly name = 'CommunityStreamError';

  constructor(
    message: string,
    /** "STREAM_INTERRUPTED", or the server's error code if the request failed before the stream began. */
    readonly code?: string,
  ) {
    super(message);
  }
}

interface AIReplyRequest {
  client_request_id: string;
  mode: string;
  trigger_reply_id?: string;
}

interface FrameIdentity {
  message_id: string;
  seq: number;
}

/**
 * Each event carries its frame's `message_id` and `seq` beside its own fields.
 */
export type AIReplyEvent = FrameIdentity &
  ({ type: 'content'; delta: string } | { type: 'done' } | { type: 'error'; message: string });

/** Yields the events of a discussion's AI reply. Every failure throws, after the events that came before it. */
export async function* streamAIReply(
  discussionId: string,
  body: AIReplyRequest,
  signal?: AbortSignal,
): AsyncGenerator<AIReplyEvent, void, undefined> {
  const path = `/v1/community/discussions/${encodeURIComponent(discussionId)}/ai-replies`;
  const reply = await apiClient.streamSSE(path, body, signal);
  const isStream = reply.ok && reply.headers.get('content-type')?.includes('text/event-stream');
  // A successful response of another type fails here as well: an HTML page with status 200 becomes
  // "Community AI request failed (200)."
  if (!isStream || !reply.body) throw await readRequestError(reply);

  // Null for the first frame, which may therefore start at any number from 1.
  let previous: FrameIdentity | null = null;
  let isDone = false;
  const parse = createEventStreamParser();
  // Ignores an incomplete frame at the end: the connection broke, so the data must not be reported as malformed.
  const parseWhole = (chunk?: Uint8Array) => (chunk ? parse(chunk) : []);
  for await (const data of readParsed(reply.body, parseWhole, signal)) {
    if (data === '[DONE]') {
      // The closing frame alone proves nothing; it's a normal end only after "done".
      if (isDone) return;
      throw interrupted('Community AI stream closed without a terminal model event.');
    }
    const { event, ...identity } = readFrame(data, previous);
    // Set before the type is examined, so that ignored events count in the sequence, too. After a
    // "usage" event with number 2, content with number 2 fails.
    previous = identity;

    if (event.type === 'content') {
      if (typeof event.delta !== 'string') {
        throw new CommunityStreamError('Community AI sent a content event without text.');
      }
      yield { type: 'content', ...identity, delta: event.delta };
    } else if (event.type === 'done') {
      // Doesn't return yet: the loop reads on until the closing frame or the end of the body, and
      // later frames are still checked.
      isDone = true;
      yield { type: 'done', ...identity };
    } else if (event.type === 'error') {
      // An error that is blank or isn't a string gets the general message, so the user never sees
      // an empty one.
      const hasText = typeof event.error === 'string' && event.error.trim() !== '';
      const message = hasText ? String(event.error) : 'Community AI could not finish this reply.';
      yield { type: 'error', ...identity, message };
      // Thrown after the yield, so a consumer receives the error event first and the exception
      // when it asks for the next one.
      throw new CommunityStreamError(message);
    }
  }
  if (!isDone) throw interrupted('Community AI stream ended before a terminal event.');
}

function interrupted(message: string): CommunityStreamError {
  return new CommunityStreamError(message, 'STREAM_INTERRUPTED');
}

/** Parses a frame. Throws unless it belongs to the same message as the previous one and has a higher number. */
function readFrame(data: string, previous: FrameIdentity | null): FrameIdentity & { event: Record<string, unknown> } {
  let frame: unknown;
  try {
    frame = parseWithPlainNames(data);
  } catch {
    throw new CommunityStreamError('Community AI returned malformed stream data.');
  }
  if (!isJsonObject(frame)) throw new CommunityStreamError('Community AI returned an invalid stream envelope.');

  const { message_id, seq, event } = frame;
  if (typeof message_id !== 'string' || message_id === '') {
    throw new CommunityStreamError('Community AI stream changed message identity.');
  }
  // Above the safe integers, neighbouring numbers can become equal, and the comparison with the
  // previous frame would no longer be reliable.
  if (typeof seq !== 'number' || !Number.isSafeInteger(seq) || seq < 1) {
    throw new CommunityStreamError('Community AI stream returned an invalid sequence.');
  }
  if (!isJsonObject(event)) throw new CommunityStreamError('Community AI stream event is missing.');
  if (previous && message_id !== previous.message_id) {
    throw new CommunityStreamError('Community AI stream changed message identity.');
  }
  // Gaps are allowed, but a repeated or late frame isn't, because its text would be added twice or
  // in the wrong place.
  if (previous && seq <= previous.seq) {
    throw new CommunityStreamError('Community AI stream sequence is not increasing.');
  }
  return { message_id, seq, event };
}

async function readRequestError(reply: Response): Promise<CommunityStreamError> {
  // A body that isn't JSON, such as a proxy's HTML page, counts as null, and the status then
  // supplies the message.
  const envelope = await reply.json().catch(() => null);
  // `||` rather than `??`, so that an empty message is replaced, too.
  const message = envelope?.error?.message || `Community AI request failed (${reply.status}).`;
  return new CommunityStreamError(message, envelope?.error?.code);
}
