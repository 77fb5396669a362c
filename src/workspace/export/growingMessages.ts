import type { Message } from '../../foundation/records/message';
import { cutText } from '../../foundation/text/cutText';
import { splitSettledArtifactSegments } from '../../render/markdown/syntax/artifactFences';
import { exportedText, isExported } from './conversationToMarkdown';

/** In characters. Rendering this much takes a fraction of a second. */
const PORTION_LENGTH = 32_000;
/** The author and the gaps of a message take as much space as this many characters. */
const AUTHOR_LENGTH = 300;

/**
 * Yields longer and longer beginnings of a conversation, and finally all of it. If it is too long to be rendered, this
 * shows after a few of them. A text that is cut looks like a stopped reply, which takes no more space.
 */
export function* growingMessages(messages: readonly Message[]): Generator<readonly Message[]> {
  const whole: Message[] = [];
  let room = PORTION_LENGTH;
  for (const message of messages.filter(isExported)) {
    const text = exportedText(message);
    let end = 0;
    // The source of half a drawing would be higher than the drawing.
    while (text.length - end > room && !splitSettledArtifactSegments(text, 0)) {
      end += room;
      room = PORTION_LENGTH;
      yield [...whole, cutOff(message, cutText(text, end))];
    }
    whole.push(message);
    room -= text.length - end + AUTHOR_LENGTH;
    if (room <= 0) {
      room = PORTION_LENGTH;
      yield [...whole];
    }
  }
  yield whole;
}

function cutOff(message: Message, content: string): Message {
  return { ...message, content, contentBlocks: null, pastedBlocks: null, attachments: [], status: 'stopped' };
}
