import { type MouseEvent, useMemo, useRef, useState } from 'react';
import { questionText, splitPastedBlocks } from '../../chat/context/pastedBlocks';
import { ConnectorReferenceText } from '../../connectors/ConnectorReferenceText';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { connectorReferencesInSuffix } from '../../foundation/messageParts/connectorReferences';
import type { Attachment } from '../../foundation/records/attachment';
import type { ConnectorReference } from '../../foundation/records/connectorReference';
import type { Message } from '../../foundation/records/message';
import { useLocale } from '../../i18n/localeStore';
import { useCopiedNotice } from '../blocks/useCopiedNotice';
import { ContextChip } from '../chips/ContextChip';
import type { ContextChipContent } from '../chips/contextChipContent';
import { ReplyQuoteChip } from '../chips/ReplyQuoteChip';
import { useMessageFontSize } from '../markdown/messageFontSize';
import { AttachmentContextMenu, useAttachmentContextMenu } from './attachments/AttachmentContextMenu';
import { AttachmentGrid } from './attachments/AttachmentGrid';
import { ImageLightbox } from './attachments/ImageLightbox';
import { openAttachment } from './attachments/openAttachment';
import { stayAtMessage } from './stayAtMessage';
import { UserMessageFooter } from './UserMessageFooter';
import './UserMessageBubble.css';

const USER_TEXT_CLIP_CHARS = 400;

/** Shows what the user sent: attachments, pasted texts and the typed text. */
export function UserMessageBubble({ message }: { message: Message }) {
  const { content, pastedBlocks, connectorReferences, attachments, createdAt } = message;
  const showTimestamps = useAppSettingsStore((state) => state.showTimestamps);
  const { t } = useLocale();
  const [openImage, setOpenImage] = useState<Attachment | null>(null);
  const root = useRef<HTMLElement>(null);
  const attachmentMenu = useAttachmentContextMenu();
  const [isCopied, copyText] = useCopiedNotice();

  const { chips, visibleText } = useMemo(() => {
    const { pastes, visibleText } = splitPastedBlocks(content, pastedBlocks);
    return { chips: pastes.map(({ block, text }): ContextChipContent => ({ ...block, text })), visibleText };
  }, [content, pastedBlocks]);
  const references = useMemo(
    () => connectorReferencesInSuffix(content, visibleText, connectorReferences),
    [content, visibleText, connectorReferences],
  );
  const quotes = chips.filter((chip) => chip.origin === 'quote');
  const imageStyles = chips.filter((chip) => chip.origin === 'image-style');
  const others = chips.filter((chip) => chip.origin !== 'quote' && chip.origin !== 'image-style');

  return (
    <article
      ref={root}
      aria-label={t('community.ai.you')}
      className={showTimestamps ? 'qv-user-message shows-time' : 'qv-user-message'}
    >
      {attachments.length > 0 && (
        <AttachmentGrid
          attachments={attachments}
          onImageClick={setOpenImage}
          onFileClick={(attachment) => openAttachment(attachment, message)}
          onAttachmentContextMenu={attachmentMenu.handleContextMenu}
        />
      )}
      <Chips chips={imageStyles} />
      <Chips chips={others} />
      {(visibleText || quotes.length > 0) && <Bubble text={visibleText} references={references} quotes={quotes} />}
      <UserMessageFooter
        createdAt={createdAt}
        copied={isCopied}
        onCopy={() => copyText(selectedWithin(root.current) || questionText(message))}
      />
      {openImage && (
        <ImageLightbox url={openImage.url} fileName={openImage.fileName} onClose={() => setOpenImage(null)} />
      )}
      {attachmentMenu.menu && <AttachmentContextMenu menu={attachmentMenu.menu} onClose={attachmentMenu.closeMenu} />}
    </article>
  );
}

function selectedWithin(element: Element | null): string {
  const selection = window.getSelection();
  return selection?.anchorNode && element?.contains(selection.anchorNode) ? selection.toString() : '';
}

function Chips({ chips }: { chips: ContextChipContent[] }) {
  if (chips.length === 0) return null;
  return (
    <div className="qv-user-message-chips">
      {chips.map((chip) => (
        <ContextChip key={chip.id} content={chip} />
      ))}
    </div>
  );
}

interface BubbleProps {
  text: string;
  references: ConnectorReference[];
  quotes: ContextChipContent[];
}

/** Shows the typed text with its quotes. A long text is cut off until the user expands it. */
function Bubble({ text, references, quotes }: BubbleProps) {
  const fontSize = useMessageFontSize();
  const [isExpanded, setIsExpanded] = useState(false);
  const isLong = text.length > USER_TEXT_CLIP_CHARS;
  const isClipped = isLong && !isExpanded;
  const classes = ['qv-user-bubble', 'selectable', 'reading-surface'];
  if (isClipped) classes.push('is-clipped');
  if (quotes.length > 0) classes.push('has-quotes');
  function toggle(event: MouseEvent) {
    stayAtMessage(event);
    setIsExpanded(!isExpanded);
  }
  return (
    <>
      <div className={classes.join(' ')} style={{ fontSize }}>
        {quotes.map((quote) => (
          <ReplyQuoteChip key={quote.id} content={quote} embedded />
        ))}
        {text && (
          <div className="qv-user-text" dir="auto">
            <ConnectorReferenceText content={text} references={references} />
          </div>
        )}
        {isClipped && (
          <div className="qv-user-bubble-fade">
            <button type="button" className="qv-user-bubble-toggle" onClick={toggle}>
              Show more
            </button>
          </div>
        )}
      </div>
      {isLong && isExpanded && (
        <button type="button" className="qv-user-bubble-toggle" onClick={toggle}>
          Show less
        </button>
      )}
    </>
  );
}
