import type { PageMessage } from './hostLink';

export interface ArrivedMessage {
  /** Under which the page awaits the answer, if it does. */
  id: number;
  /** Null when the host can't read it. */
  content: PageMessage | null;
}

/** Puts the messages of a page together again from their slices. */
export class PageMessages {
  /** The slices so far, by script context and message. */
  readonly #begun = new Map<string, string[]>();

  /** Answers the message that this slice completes, if it does. */
  receive(text: string, contextId: number): ArrivedMessage | null {
    const [head, id, mark] = /^(\d+)([+.])/.exec(text) ?? [];
    if (!head) return null;
    const key = `${contextId} ${id}`;
    const slices = this.#begun.get(key) ?? [];
    slices.push(text.slice(head.length));
    if (mark === '+') {
      this.#begun.set(key, slices);
      return null;
    }
    this.#begun.delete(key);
    return { id: Number(id), content: parseMessage(slices.join('')) };
  }

  /** Forgets what the documents that have gone had begun to say. */
  clear(): void {
    this.#begun.clear();
  }
}

/** Null for nonsense, which a page can send when it has tampered with its own built-in objects. */
function parseMessage(text: string): PageMessage | null {
  try {
    const message: PageMessage = JSON.parse(text);
    if ('refusedUrl' in message) return message;
    for (const { argument, member, base64 } of message.buffers) {
      const bytes = Buffer.from(base64, 'base64');
      if (member === null) message.args[argument] = bytes;
      else (message.args[argument] as Record<string, unknown>)[member] = bytes;
    }
    return Array.isArray(message.args) ? message : null;
  } catch {
    return null;
  }
}
