import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import type { PastedBlock } from '../../foundation/records/pastedBlock';
import { t } from '../../i18n/translate';
import { arePastedBlocksValid, splitPastedBlocks, stripHiddenPastedBlocks, trimmedLabel } from './pastedBlocks';
import { shorten } from './shorten';

const PLACEHOLDER_MAX_CHARS = 40;
const NO_TEXT_PLACEHOLDER = 'Shared files';

export function defaultConversationTitle(): string {
  return t('chat.new_conversation');
}

/** The default titles in all languages, because only the texts of the current one are loaded. */
const DEFAULT_TITLES: readonly string[] = [
  'New conversation',
  'Neuer Chat',
  'Nouvelle conversation',
  'Nueva conversación',
  'Новый разговор',
  '新对话',
  '新對話',
  '新しい会話',
  '새 대화',
];

/** Whether the conversation has no title yet. It may have been created in another language. */
export function isDefaultTitle(title: string): boolean {
  return DEFAULT_TITLES.includes(title);
}

/** Returns a conversation's title for lists. Other devices and imports may leave it empty. */
export function shownTitle(title: string): string {
  return title.trim() || defaultConversationTitle();
}

interface TitleSources {
  /** The text from which a title is generated. */
  titleSource: string;
  /** The name of the turn for the desktop mascot, which leaves out pasted text. */
  activityTitleSource: string;
}

export function titleSources(content: string, blocks: readonly PastedBlock[] | null): TitleSources {
  const whole = content.trim();
  if (!blocks?.length) return { titleSource: whole, activityTitleSource: whole };
  const style = blocks.find((block) => block.origin === 'image-style');
  const label = trimmedLabel(style);
  if (!arePastedBlocksValid(content, blocks)) {
    const source = style ? label : whole;
    return { titleSource: source, activityTitleSource: source };
  }
  const typed = splitPastedBlocks(content, blocks).visibleText.trim();
  const withoutStyle = stripHiddenPastedBlocks(content, blocks).content;
  return {
    titleSource: typed || withoutStyle || label || (style ? '' : whole),
    activityTitleSource: typed || label,
  };
}

/** Returns the beginning of the text, which is the title until there is a better one. */
export function placeholderTitle(text: string): string {
  const line = text.trim().replace(/\s+/g, ' ');
  if (!line) return NO_TEXT_PLACEHOLDER;
  return shorten(line, PLACEHOLDER_MAX_CHARS);
}

/**
 * Returns the title, or a placeholder while the title is still being generated. For uses that can't wait, such as a
 * notification.
 */
export function titleSoFar({ title }: Conversation, messages: readonly Message[]): string {
  const question = messages.find((it) => it.role === 'user');
  if (!question || !isDefaultTitle(title)) return title;
  return placeholderTitle(titleSources(question.content, question.pastedBlocks).titleSource);
}
