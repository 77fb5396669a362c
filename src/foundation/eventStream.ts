/**
 * Makes a parser of one event stream: each call takes the next bytes and returns the data of the events that they
 * complete. It opens nothing and waits for nothing. An event that the stream never finishes is dropped.
 */
export function createEventStreamParser(): (chunk: Uint8Array) => string[] {
  const decoder = new TextDecoder();
  let unfinishedLine = '';
  let dataLines: string[] = [];

  return (chunk) => {
    const lines = decoder.decode(chunk, { stream: true }).split('\n');
    lines[0] = unfinishedLine + lines[0];
    unfinishedLine = lines.pop() ?? '';

    const events: string[] = [];
    for (const rawLine of lines) {
      const line = rawLine.endsWith('\r') ? rawLine.slice(0, -1) : rawLine;
      if (line.startsWith('data:')) dataLines.push(line.slice('data:'.length).trimStart());
      if (line !== '') continue;
      const data = dataLines.join('\n');
      dataLines = [];
      if (data !== '') events.push(data);
    }
    return events;
  };
}

/** Yields the data of every event in a reply's body. Fails with an AbortError once the signal has fired. */
export async function* readSseDataFrames(
  body: ReadableStream<Uint8Array>,
  signal?: AbortSignal,
): AsyncGenerator<string, void, undefined> {
  const parse = createEventStreamParser();
  const reader = body.getReader();
  try {
    while (true) {
      if (signal?.aborted) throw new DOMException('Aborted', 'AbortError');
      const { done, value } = await reader.read();
      if (done) return;
      yield* parse(value);
    }
  } finally {
    // Also reached when the caller stops early, so that the server is not left sending.
    reader.cancel().catch(() => {});
    reader.releaseLock();
  }
}
