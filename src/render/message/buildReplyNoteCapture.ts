/*
 * Turns a settled assistant reply into a Markdown note with up to four sections: question, answer,
 * attachments and sources. The question is found by position, as the nearest user message before
 * the reply, and it also supplies the title. Sources are gathered from the web search blocks, with
 * duplicates removed by URL. Names and titles that come from files or web pages are escaped before
 * they go into a list line, while the question and the answer keep their Markdown.
 */
import { questionText, splitPastedBlocks } from '../../chat/context/pastedBlocks';
import { isCutOff } from '../../foundation/messageParts/isCutOff';
import { replyText } from '../../foundation/messageParts/replyText';
import type { Attachment } from '../../foundation/records/attachment';
import type { Message } from '../../foundation/records/message';
import type { WebSource } from '../../foundation/records/webSource';
import { hostnameWithoutWww } from '../../foundation/webSearch/webSources';
import { formatBytes } from '../../i18n/formatBytes';
import { t } from '../../i18n/translate';
import { closeMarkdown } from '../markdown/closeMarkdown';

/** In code points. */
const NOTE_TITLE_MAX_CHARS = 96;

export interface MarkdownNoteCapture {
  preferredTitle: string;
  /** Markdown. */
  body: string;
  /** Notes with the same identity are saved only once. */
  sourceIdentity: string;
}

/** Returns a note with a reply and its question, or null if the reply isn't complete or has no question. */
export function buildReplyNoteCapture(reply: Message, messages: readonly Message[]): MarkdownNoteCapture | null {
  const isSettled = reply.status === 'complete' || reply.status === 'stopped';
  const index = messages.findIndex((message) => message.id === reply.id);
  // If the reply isn't in the list, the index is -1. Math.max turns that into an empty slice and
  // so into null; slice(0, -1) would instead search nearly the whole list and pick an unrelated
  // question.
  const question = messages.slice(0, Math.max(0, index)).findLast((message) => message.role === 'user');
  if (reply.role !== 'assistant' || !isSettled || !question) return null;

  const asked = questionText(question);
  // The typed text alone makes the better title, so the title falls back to the whole question
  // only if nothing but pasted blocks was sent.
  const typed = splitPastedBlocks(question.content, question.pastedBlocks).visibleText;
  const questionTitle = t('chat.notes_capture.question');
  const answerTitle = t('chat.notes_capture.answer');
  const attachments = [
    ...question.attachments.map((attachment) => attachmentLine(questionTitle, attachment)),
    ...reply.attachments.map((attachment) => attachmentLine(answerTitle, attachment)),
  ];
  const sources = collectReplySources(reply).map(sourceLine);
  // Question and answer are closed one by one, because a mark left open in one section could run
  // on into the next. Empty lists give false, which the filter drops together with the heading.
  const sections = [
    [questionTitle, closeMarkdown(asked)],
    [answerTitle, closeMarkdown(replyText(reply), isCutOff(reply))],
    attachments.length > 0 && [t('chat.notes_capture.attachments'), attachments.join('\n')],
    sources.length > 0 && [t('chat.notes_capture.sources'), sources.join('\n')],
  ].filter((section) => section !== false);

  return {
    preferredTitle: noteTitleFromQuestion(typed.trim() ? typed : asked),
    body: sections.map(([title, text]) => `## ${title}\n\n${text}`).join('\n\n'),
    sourceIdentity: `chat-assistant:${reply.id}`,
  };
}

export function noteTitleFromQuestion(question: string): string {
  const firstLine = question.split(/\r?\n/).find((line) => line.trim()) ?? '';
  // Trimming comes first, because the heading pattern only matches at the start. Characters that
  // file names can't hold become spaces rather than nothing, so that "a/b" gives "a b" and not
  // "ab"; the runs of spaces this leaves are then merged.
  const plain = firstLine
    .trim()
    .replace(/^#{1,6}\s+/, '')
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/[*_`~]/g, '')
    // The title is also used as a file name.
    .replace(/[\\/:?"<>|]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  // Array.from splits by code point, so the cut can't halve an emoji. The end is cleaned after the
  // cut, since the cut itself can leave a space or a full stop there.
  const title = Array.from(plain).slice(0, NOTE_TITLE_MAX_CHARS).join('');
  // A title has no full stop at its end, but many questions do.
  return title.replace(/[.\s]+$/, '') || t('notes.default_title');
}

/** Returns all sources of a reply, including pages that the model only opened. */
export function collectReplySources(reply: Pick<Message, 'contentBlocks'>): WebSource[] {
  // A Map keeps the order of insertion, so the sources are listed in the order in which they were
  // first offered.
  const sources = new Map<string, WebSource>();
  for (const block of reply.contentBlocks ?? []) {
    if (block.type !== 'web_search') continue;
    // A step may know no more than a URL. If the block lists the same page, its entry is used
    // instead, with the real title.
    const known = new Map(block.sources.map((source) => [source.url, source]));
    const offer = (source: WebSource) => {
      if (source.url && !sources.has(source.url)) sources.set(source.url, known.get(source.url) ?? source);
    };
    for (const step of block.steps) {
      if (step.kind === 'search') step.sources.forEach(offer);
      else offer(openedPage(step.url, step.title));
    }
    // Adds the sources that no step mentioned. They come last, so the steps decide the order.
    block.sources.forEach(offer);
  }
  return [...sources.values()];
}

function openedPage(url: string, title: string | undefined): WebSource {
  const domain = hostnameWithoutWww(url);
  return { url, title: title || domain, domain, faviconUrl: null, snippet: null };
}

function attachmentLine(label: string, { fileName, mimeType, sizeBytes, width, height }: Attachment): string {
  const facts = [escapeNoteMarkdown(fileName), escapeNoteMarkdown(mimeType), formatBytes(sizeBytes)];
  // Both sizes must be known and above zero, or the line leaves them out.
  if (width && height) facts.push(`${width}×${height}`);
  return `- **${escapeNoteMarkdown(label)}** — ${facts.join(' · ')}`;
}

function sourceLine({ url, title, domain }: WebSource): string {
  // A space or an angle bracket would end the <…> link early, so just these are encoded: "c d"
  // becomes "c%20d". The rest of the URL stays as it is.
  return `- ${escapeNoteMarkdown(title || domain || url)} — <${url.replace(/[\s<>]/g, encodeURIComponent)}>`;
}

/** Escapes text for Markdown and puts it on one line. Names then stay plain text, even with special characters. */
export function escapeNoteMarkdown(text: string): string {
  // Line breaks have to go first, since one would end the list item. "$&" puts the matched
  // character back after the backslash: "my_file (1)" becomes "my\_file \(1\)".
  return text
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/[\\`*_{}[\]()#+\-.!|>]/g, '\\$&');
}
