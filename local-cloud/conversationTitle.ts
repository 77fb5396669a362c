import { fieldsOf, type JsonObject, listOf, textOf } from '../common/jsonObject';
import { splitPastedBlocks } from '../src/chat/context/pastedBlocks';
import type { PastedBlock } from '../src/foundation/records/pastedBlock';
import type { Account, Row } from './accounts';
import { changeConversation } from './sync';

const TITLE_MAX_CHARS = 36;
/** Enough for every title. Dividing a pasted text of 200 KB into characters would take seconds. */
const TITLE_SOURCE_MAX_LENGTH = 1000;
/** Prompts of this length probably contain a pasted text. The question about it is their last paragraph. */
const PASTED_TEXT_MIN_CHARS = 500;

/** Names a new conversation after its first question. Does nothing if the conversation already has a title. */
export function giveTitle(account: Account, conversationId: string, question: string): void {
  const isUnnamed = account.untitled.get(conversationId);
  const row = account.untitled.delete(conversationId) && account.conversations.get(conversationId);
  if (row && (isUnnamed || isBeginningOf(question, textOf(row.title)))) storeMadeTitle(account, row, titleOf(question));
}

/**
 * Replaces a placeholder. The new title's version is only a moment newer, so that any name wins that the user has given
 * the conversation since, even if it arrives later.
 */
export function storeMadeTitle(account: Account, row: Row, title: string): void {
  const justAfter = (version = '') => new Date((Date.parse(version) || 0) + 1).toISOString();
  changeConversation(account, row, { title }, justAfter);
}

/**
 * Names a new conversation after a stored question. A committee's questions arrive only in this way, because its
 * requests for answers are private. Until then, the app shows the beginning of the question. Any other title is from
 * the user.
 */
export function giveTitleAfter(account: Account, message: JsonObject): void {
  const conversationId = textOf(message.conversation_id);
  if (message.role !== 'user' || !account.untitled.has(conversationId)) return;
  const blocks = listOf(fieldsOf(fieldsOf(message.meta).client).pastedBlocks) as PastedBlock[];
  const question = splitPastedBlocks(textOf(message.content), blocks).visibleText || textOf(message.content);
  const title = textOf(account.conversations.get(conversationId)?.title);
  if (isBeginningOf(question, title)) giveTitle(account, conversationId, question);
}

/** Whether the title is the one that the app shows until there is a better one. */
function isBeginningOf(question: string, title: string): boolean {
  const line = question.trim().replace(/\s+/g, ' ');
  return title === line || (title.endsWith('…') && line.startsWith(title.slice(0, -1)));
}

function titleOf(prompt: string): string {
  const text = prompt.replace(/<notebook-source [\s\S]*?<\/notebook-source>/g, '').trim();
  const question = text.length < PASTED_TEXT_MIN_CHARS ? text : (text.split('\n\n').at(-1) ?? text);
  if (!question) return 'An attachment';
  const words = firstWords(question);
  const title = words.charAt(0).toUpperCase() + words.slice(1);
  // Quoted if nothing else distinguishes it from the question. The app would take a title that only repeats the
  // question for its own placeholder.
  return title === question.replace(/\s+/g, ' ') ? `“${title}”` : title;
}

/** Returns the text without its final punctuation, or its first words and "…" if it is too long for a title. */
export function firstWords(text: string): string {
  const line = text.slice(0, TITLE_SOURCE_MAX_LENGTH).replace(/\s+/g, ' ');
  const letters = Array.from(new Intl.Segmenter().segment(line), ({ segment }) => segment);
  const isLong = letters.length > TITLE_MAX_CHARS;
  const start = letters.slice(0, TITLE_MAX_CHARS + 1).join('');
  const words = isLong ? start.replace(/ \S*$/, '') : line;
  return (words.replace(/[\s.,:;?!。，、：；？！।]+$/, '') || words) + (isLong ? '…' : '');
}
