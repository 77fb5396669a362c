import type { PageMessage } from './hostLink';

/** `id` is the number that the page has given to its message. */
type Arrival =
  | { type: 'message'; id: number; content: PageMessage }
  | { type: 'nonsense'; id: number }
  /** The page waits until the host requests the rest. */
  | { type: 'piece'; id: number };

interface Slices {
  text: string[];
  bytes: Buffer[];
}

/** Reassembles the messages of a page from their slices. */
export class PageMessages {
  /** Incomplete messages, by script context and message number. */
  readonly #begun = new Map<string, Slices>();

  /** Returns null if more slices follow. */
  receive(slice: string, contextId: number): Arrival | null {
    const [head, number, mark, kind] = /^(\d+)([+?.])([tb])/.exec(slice) ?? [];
    if (!head) return null;
    const id = Number(number);
    const key = `${contextId} ${id}`;
    const slices = this.#begun.get(key) ?? { text: [], bytes: [] };
    const content = slice.slice(head.length);
    if (kind === 't') slices.text.push(content);
    else slices.bytes.push(Buffer.from(content, 'base64'));
    if (mark !== '.') {
      this.#begun.set(key, slices);
      return mark === '?' ? { type: 'piece', id } : null;
    }
    this.#begun.delete(key);
    const message = parseMessage(slices);
    return message ? { type: 'message', id, content: message } : { type: 'nonsense', id };
  }

  /** Drops incomplete messages. Call this when the page's documents have been replaced. */
  clear(): void {
    this.#begun.clear();
  }
}

/** Returns null for invalid messages, which a page can send after tampering with its built-in objects. */
function parseMessage({ text, bytes }: Slices): PageMessage | null {
  try {
    const message: PageMessage = JSON.parse(text.join(''));
    if ('refusedUrl' in message) return message;
    const contents = Buffer.concat(bytes);
    let start = 0;
    for (const { argument, member, sizeBytes } of message.buffers) {
      const content = contents.subarray(start, start + sizeBytes);
      start += sizeBytes;
      if (member === null) message.args[argument] = content;
      else (message.args[argument] as Record<string, unknown>)[member] = content;
    }
    return Array.isArray(message.args) ? message : null;
  } catch {
    return null;
  }
}
