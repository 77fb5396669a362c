/*
 * Renders what a reply consists of: content blocks or plain text, generated images, and the
 * citation card and selection menu that go with them. Hooks gather the code actions and known
 * addresses, and two contexts hand these down to the nested views. Content blocks take precedence
 * over the text. The component is memoized with its own comparison, so a new prop must be added
 * there too, or a change of it alone won't be rendered.
 */
import { memo, type Ref, useState } from 'react';
import { attachmentKind } from '../../../common/attachmentKind';
import { failureReason } from '../../chat/turn/turnErrorText';
import { isCutOff } from '../../foundation/messageParts/isCutOff';
import type { Attachment } from '../../foundation/records/attachment';
import type { Message } from '../../foundation/records/message';
import { ContentBlockList } from '../blocks/ContentBlockList';
import { useConversationAddresses } from '../blocks/conversationAddresses';
import { useCitationPreview } from '../blocks/sources/useCitationPreview';
import { TextBlockView } from '../blocks/TextBlockView';
import { CodeActionsContext } from '../markdown/code/codeActions';
import { KnownAddressesContext } from '../markdown/knownAddresses';
import { useReplySelectionMenu } from './actions/useReplySelectionMenu';
import { GeneratedImageTile } from './attachments/GeneratedImageTile';
import { ImageLightbox } from './attachments/ImageLightbox';
import type { ModelIdentity } from './modelCard/modelIdentity';
import { previousUserQuestion } from './previousUserQuestion';
import { useReplyCode } from './useReplyCode';
import './AssistantReplyBody.css';

interface AssistantReplyBodyProps {
  /**
   * Compared by reference, so an update must replace the message object; a message changed in
   * place wouldn't be rendered again.
   */
  message: Message;
  /** Whether the reply is being written now. */
  isLive: boolean;
  /**
   * Only the name and the provider take part in the memo comparison. A change of the color alone
   * doesn't render the body again.
   */
  identity: ModelIdentity;
  /**
   * Receives the outermost element, which AssistantReply measures to find out whether the reply is
   * tall enough to collapse.
   */
  ref: Ref<HTMLDivElement>;
}

/** The content of a reply. Renders again only if the reply changes, not when the pointer moves over it. */
export const AssistantReplyBody = memo(
  function AssistantReplyBody({ message, isLive, identity, ref }: AssistantReplyBodyProps) {
    const { id: messageId, conversationId, modelId, contentBlocks, attachments } = message;
    // If there is a failure reason, the content isn't shown as an answer; ReplyErrorNotice can
    // show the reason among its details. Content blocks are rendered either way.
    const text = failureReason(message) === null ? message.content : '';
    const citations = useCitationPreview(message);
    const codeActions = useReplyCode(conversationId, messageId);
    // Holds as long as the live reply contains a search block, whether or not that search has
    // finished.
    const isSearching = isLive && contentBlocks?.some(({ type }) => type === 'web_search');
    const knownAddresses = useConversationAddresses(conversationId, messageId, isSearching);
    const selection = useReplySelectionMenu({
      modelName: identity.name,
      modelProvider: identity.provider,
      sourceMessageId: messageId,
      sourceModelId: modelId ?? undefined,
      // Passed as a function, so that the question isn't looked up here at each render.
      resolveQuestion: () => previousUserQuestion(conversationId, messageId),
      isStreaming: isLive,
    });

    return (
      <div ref={ref} data-assistant-body {...citations.handlers}>
        {(text || contentBlocks?.length) && (
          // biome-ignore lint/a11y/noStaticElementInteractions: it only detects when text in it is selected
          <div
            className="qv-reply-content"
            onMouseDown={selection.onMouseDown}
            onContextMenu={selection.onContextMenu}
            onTouchStart={selection.onTouchStart}
          >
            <KnownAddressesContext value={knownAddresses}>
              <CodeActionsContext value={codeActions}>
                {contentBlocks?.length ? (
                  <ContentBlockList
                    blocks={contentBlocks}
                    isStreaming={isLive}
                    isCutOff={!isLive && isCutOff(message)}
                    messageId={messageId}
                    conversationId={conversationId}
                    artifactCards
                  />
                ) : (
                  <TextBlockView
                    text={text}
                    activelyStreaming={isLive}
                    isCutOff={!isLive && isCutOff(message)}
                    messageId={messageId}
                    conversationId={conversationId}
                    artifactCards
                  />
                )}
              </CodeActionsContext>
            </KnownAddressesContext>
          </div>
        )}
        <AssistantImageRow attachments={attachments} />
        {citations.cardElement}
        {selection.menu}
      </div>
    );
  },
  (before, after) =>
    before.message === after.message &&
    before.isLive === after.isLive &&
    before.identity.name === after.identity.name &&
    before.identity.provider === after.identity.provider,
);

/** Shows the images that a model generated: a single one is large, several are small. */
function AssistantImageRow({ attachments }: { attachments: Attachment[] }) {
  // Holds the attachment itself and not its index, so a change in the order of the images doesn't
  // switch the enlarged picture.
  const [openImage, setOpenImage] = useState<Attachment | null>(null);
  // Filtered before counting, so a single image next to a file of another kind still gets the
  // large tile.
  const images = attachments.filter(({ mimeType }) => attachmentKind(mimeType) === 'image');
  // Must stay below useState, since hooks have to run in the same order at each render, even when
  // there is no image.
  if (images.length === 0) return null;
  return (
    <div className="qv-reply-images">
      {images.map((image) => (
        <GeneratedImageTile
          key={image.id}
          attachment={image}
          large={images.length === 1}
          onClick={() => setOpenImage(image)}
        />
      ))}
      {openImage && (
        <ImageLightbox url={openImage.url} fileName={openImage.fileName} onClose={() => setOpenImage(null)} />
      )}
    </div>
  );
}
