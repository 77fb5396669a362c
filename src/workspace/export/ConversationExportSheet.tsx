/*
 * Lays out a conversation as one static page, with a heading and the text or attachments of each
 * exported message. `isExported`, `exportedText` and `exportedAuthor` are shared with the Markdown
 * export, so both choose and name messages alike. Nothing here renders a diagram: `drawings` has
 * to be filled beforehand, and a reply is split around the sources found in it.
 */
import { isCutOff } from '../../foundation/messageParts/isCutOff';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import { SITE_ORIGIN } from '../../foundation/siteLinks';
import { PlainText } from '../../kit/PlainText';
import { MarkdownContent } from '../../render/markdown/MarkdownContent';
import { splitArtifactSegments } from '../../render/markdown/syntax/artifactFences';
import type { Drawings } from './addDrawings';
import { exportedAuthor, exportedText, isExported, UNTITLED_CONVERSATION } from './conversationToMarkdown';
import './exportedMarkdown.css';
import './ConversationExportSheet.css';

/**
 * Set inline on the sheet, so line breaks don't depend on the width of the window.
 */
export const EXPORT_SHEET_WIDTH_PX = 794;
const TEXT_SIZE_PX = 14.5;
/**
 * The host leaves out the scheme. `new URL` throws while the module loads if the origin isn't an
 * absolute URL.
 */
const SITE_NAME = new URL(SITE_ORIGIN).host;

interface ConversationExportSheetProps {
  conversation: Pick<Conversation, 'title'>;
  messages: readonly Message[];
  /**
   * Looked up by the exact source between the fences, so the keys must not be trimmed or changed.
   */
  drawings: Drawings;
  /** A data URL. */
  brandLogoSrc?: string;
}

/** A conversation as it looks on paper: light in every theme, with everything expanded, and without buttons. */
export function ConversationExportSheet({
  conversation,
  messages,
  drawings,
  brandLogoSrc,
}: ConversationExportSheetProps) {
  // Used in both the header and the footer. Without a source, nothing is rendered in either place.
  const logo = brandLogoSrc && <img src={brandLogoSrc} alt="" />;
  return (
    <article
      data-theme="light"
      className="qv-export-sheet qv-exported-markdown"
      style={{ width: EXPORT_SHEET_WIDTH_PX }}
    >
      <header>
        {logo}
        <strong>Quorvanel</strong>
        <span>{SITE_NAME}</span>
      </header>
      <h1 dir="auto">{conversation.title || UNTITLED_CONVERSATION}</h1>
      <p className="qv-export-date">{exportSheetDate()}</p>
      {messages.filter(isExported).map((message) => (
        <ExportedMessage key={message.id} message={message} drawings={drawings} />
      ))}
      <footer>
        {logo}
        Generated with Quorvanel — top AI models, one chat
        <span>{SITE_NAME}</span>
      </footer>
    </article>
  );
}

function ExportedMessage({ message, drawings }: { message: Message; drawings: Drawings }) {
  const isQuestion = message.role === 'user';
  // Empty for a message that has only attachments. Then the author's name is followed directly by
  // the file names.
  const text = exportedText(message);
  return (
    <section>
      <h2 className={isQuestion ? 'is-user' : undefined}>{exportedAuthor(message)}</h2>
      {text && isQuestion && (
        <div className="qv-export-question" dir="auto">
          <PlainText text={text} />
        </div>
      )}
      {text && !isQuestion && <ExportedReply text={text} isCutOff={isCutOff(message)} drawings={drawings} />}
      {message.attachments.map(({ id, fileName }) => (
        <span key={id} className="qv-export-attachment">
          📎 {fileName}
        </span>
      ))}
    </section>
  );
}

function ExportedReply({ text, isCutOff, drawings }: { text: string; isCutOff: boolean; drawings: Drawings }) {
  // A fence becomes a drawing only if it is closed and its drawing is in the map. Any other stays
  // in the Markdown, so its source is shown. Without a split, the whole text is one segment.
  const segments = splitArtifactSegments(text, 0, ({ closed, content }) => closed && drawings.has(content)) ?? [
    { kind: 'markdown' as const, text },
  ];
  // Text, a drawing and more text give segments 0, 1 and 2. Only segment 2 can be cut off, because
  // the reply went on after the others. An outer fence is unwrapped only if the single segment is
  // the whole reply.
  return segments.map((segment, index) =>
    segment.kind === 'artifact' ? (
      <div
        // biome-ignore lint/suspicious/noArrayIndexKey: the text doesn't change
        key={index}
        className="qv-export-drawing"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: drawings have no scripts
        dangerouslySetInnerHTML={{ __html: drawings.get(segment.occurrence.content) ?? '' }}
      />
    ) : (
      <MarkdownContent
        // biome-ignore lint/suspicious/noArrayIndexKey: the text doesn't change
        key={index}
        content={segment.text}
        fontSize={TEXT_SIZE_PX}
        isCutOff={isCutOff && index === segments.length - 1}
        allowRemoteImages={false}
        hasFullAddresses
        unwrapOuterMarkdownFence={segments.length === 1}
      />
    ),
  );
}

/**
 * Uses the runtime's default locale and the local day. The fallback is the year, month and day in
 * UTC.
 */
function exportSheetDate(): string {
  const today = new Date();
  try {
    return today.toLocaleDateString(undefined, { year: 'numeric', month: 'long', day: 'numeric' });
  } catch {
    // The system may be set to a language that the runtime doesn't support.
    return today.toISOString().slice(0, 10);
  }
}
