import type { PageMessage } from './hostLink';

/** Each with the number that the page has given to its message. */
type Arrival =
  | { type: 'message'; id: number; content: PageMessage }
  | { type: 'nonsense'; id: number }
  /** The page waits to be asked for the rest. */
  | { type: 'piece'; id: number };

interface Slices {
  text: string[];
  bytes: Buffer[];
}

/** Puts the messages of a page together again from their slices. */
export class PageMessages {
  /** What has arrived so far, by script context and message. */
  readonly #begun = new Map<string, Slices>();

  /** Null while more slices are on their way. */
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

  /** Forgets what the documents that have gone had begun to say. */
  clear(): void {
    this.#begun.clear();
  }
}

/** Null for nonsense, which a page can send when it has tampered with its own built-in objects. */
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
