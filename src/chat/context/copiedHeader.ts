import type { StreamEvent } from '../../foundation/records/streamEvent';

/** The header that names the author of an earlier reply. Some models copy its form into their own. */
const HEADERS = /^\s*(<\/?quorvanel_provenance\b[^>]*>\s*)+/;
const BEGINNINGS = ['<quorvanel_provenance', '</quorvanel_provenance'];
/** Longer than any header. */
const MAX_LENGTH = 500;

/** Returns a reply without the headers that its model has copied to the beginning. */
export function withoutCopiedHeader(text: string): string {
  return text.replace(HEADERS, '');
}

/** The same for a reply that is streaming. Text that may still become a header is held back. */
export async function* dropCopiedHeader(events: AsyncIterable<StreamEvent>): AsyncGenerator<StreamEvent, void> {
  let beginning = '';
  let hasBegun = false;
  for await (const event of events) {
    if (hasBegun) {
      yield event;
      continue;
    }
    if (event.type === 'text_delta') beginning += event.text;
    const text = withoutCopiedHeader(beginning);
    if (event.type !== 'text_delta') {
      // The rest of a header that never ended isn't part of the answer.
      hasBegun = beginning !== '';
      if (text && !isHeader(text)) yield { type: 'text_delta', text };
      yield event;
    } else if (!mayBecomeHeader(text)) {
      hasBegun = true;
      yield { type: 'text_delta', text };
    }
  }
}

const isHeader = (text: string) => BEGINNINGS.some((it) => text.trimStart().startsWith(it));

function mayBecomeHeader(text: string): boolean {
  const begun = text.trimStart();
  return begun.length < MAX_LENGTH && (isHeader(begun) || BEGINNINGS.some((it) => it.startsWith(begun)));
}
