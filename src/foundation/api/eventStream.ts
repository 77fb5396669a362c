import { nextTask } from '../async/nextTask';

/** Is fed the bytes of a body piece by piece, and once without any at its end. Returns what they complete. */
type StreamParser<Part> = (chunk?: Uint8Array) => Part[];

/**
 * Makes a parser of one event stream that returns the data of each event. It opens nothing and waits for nothing. The
 * last event counts also when the body ends without the empty line that should follow it.
 */
export function createEventStreamParser(): StreamParser<string> {
  const splitLines = createLineParser();
  let dataLines: string[] = [];

  return (chunk) => {
    const events: string[] = [];
    const lines = splitLines(chunk);
    if (!chunk) lines.push('');
    for (const line of lines) {
      if (line.startsWith('data:')) dataLines.push(line.slice('data:'.length).trimStart());
      if (line !== '') continue;
      const data = dataLines.join('\n');
      dataLines = [];
      if (data !== '') events.push(data);
    }
    return events;
  };
}

/** Makes a parser of UTF-8 text that returns each line, whether it ends in LF or in CR LF. */
export function createLineParser(): StreamParser<string> {
  const decoder = new TextDecoder();
  let unfinishedLine = '';

  return (chunk) => {
    const lines = decoder.decode(chunk, { stream: chunk !== undefined }).split('\n');
    lines[0] = unfinishedLine + lines[0];
    unfinishedLine = chunk ? (lines.pop() ?? '') : '';
    return lines.map((line) => (line.endsWith('\r') ? line.slice(0, -1) : line));
  };
}

/** Yields the data of every event in a reply's body. Fails with an AbortError once the signal has fired. */
export function readSseDataFrames(
  body: ReadableStream<Uint8Array>,
  signal?: AbortSignal,
): AsyncGenerator<string, void> {
  return readParsed(body, createEventStreamParser(), signal);
}

/** Whoever sends faster than we read would leave the page no time for the user, not even to stop it. */
const READING_MAX_MS = 50;

/** Yields what the parser makes of a body. Fails with an AbortError once the signal has fired. */
export async function* readParsed<Part>(
  body: ReadableStream<Uint8Array>,
  parse: StreamParser<Part>,
  signal?: AbortSignal,
): AsyncGenerator<Part, void> {
  const reader = body.getReader();
  let startedAt = performance.now();
  try {
    while (true) {
      if (signal?.aborted) throw new DOMException('Aborted', 'AbortError');
      const { done, value } = await reader.read();
      yield* parse(value);
      if (done) return;
      if (performance.now() - startedAt < READING_MAX_MS) continue;
      await nextTask();
      startedAt = performance.now();
    }
  } finally {
    // Also reached when the caller stops early, so that the server is not left sending.
    reader.cancel().catch(() => {});
    reader.releaseLock();
  }
}
