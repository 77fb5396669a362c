import { nextTask } from '../async/nextTask';

/** Call it with each chunk of a body, and once without one at the end. Returns the parts that the chunk completes. */
type StreamParser<Part> = (chunk?: Uint8Array) => Part[];

/**
 * Creates a synchronous parser for one event stream, which returns the data of each event. The last event counts even
 * if the body ends without the empty line that should follow it.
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

/** Creates a parser that splits UTF-8 text into lines, which may end in LF or CR LF. */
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

/** Yields the data of every event in a response's body. Throws an AbortError once the signal has aborted. */
export function readSseDataFrames(
  body: ReadableStream<Uint8Array>,
  signal?: AbortSignal,
): AsyncGenerator<string, void> {
  return readParsed(body, createEventStreamParser(), signal);
}

/**
 * Pauses after reading for this long. Otherwise a fast server would block the page, and the user couldn't even stop it.
 */
const READING_MAX_MS = 50;

/** Yields the parts that the parser returns for a body. Throws an AbortError once the signal has aborted. */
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
    // Also runs if the caller stops early, so that the server doesn't continue to send.
    reader.cancel().catch(() => {});
    reader.releaseLock();
  }
}
