import { useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { markdownToPlainText } from '../../foundation/text/markdownPlainText';
import { useLocale } from '../../i18n/localeStore';
import { PlainText } from '../../kit/PlainText';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { BELOW_HEADER, jumpToMessage } from '../../places/jumpToMessage';
import type { ContextChipProps } from './contextChipContent';
import { PastedContentViewer } from './PastedContentViewer';
import './ReplyQuoteChip.css';

interface ReplyQuoteChipProps extends ContextChipProps {
  /** True inside the bubble of a sent message. */
  embedded?: boolean;
}

/**
 * Shows the passage that a message asks about. A click scrolls to it, or opens its text if its message isn't on the
 * page.
 */
export function ReplyQuoteChip({ content, onRemove, embedded = false }: ReplyQuoteChipProps) {
  const { t } = useLocale();
  const [isOpen, setIsOpen] = useState(false);
  const sourceId = content.quoteSource?.messageId;
  const open = async () => {
    if (!sourceId || !(await showSource(sourceId, content.text))) setIsOpen(true);
  };

  return (
    <div className={embedded ? 'quorvanel-reply-quote quorvanel-reply-quote--embedded' : 'quorvanel-reply-quote'}>
      <TooltipButton
        className="quorvanel-reply-quote-open"
        tooltip={sourceId ? t('chat.reply.jump_to_source') : t('pasted_content.viewer.title')}
        onClick={open}
      >
        <span className="quorvanel-reply-quote-title qv-truncate">
          {t('chat.reply.to', { model: content.label?.trim() || t('chat.reply.assistant') })}
        </span>
        <span className="quorvanel-reply-quote-text" dir="auto">
          <PlainText text={markdownToPlainText(content.text) || content.text.trim()} />
        </span>
      </TooltipButton>
      {onRemove && (
        <TooltipIconButton
          label={t('chat.reply.remove')}
          icon="close"
          iconSize={13}
          className="qv-icon-button qv-icon-button--small qv-icon-button--round"
          onClick={() => onRemove(content.id)}
        />
      )}
      {isOpen && <PastedContentViewer content={content} onClose={() => setIsOpen(false)} />}
    </div>
  );
}

/** Scrolls to the quoted passage. Resolves to false if its message isn't on the page. */
async function showSource(messageId: string, quotedText: string): Promise<boolean> {
  const { collapsedMessageIds, toggleMessageCollapsed } = useChatStore.getState();
  if (collapsedMessageIds[messageId]) {
    toggleMessageCollapsed(messageId);
    // The text is in its place only after the expanded message has been rendered.
    await nextFrame();
    await nextFrame();
  }
  return jumpToMessage(messageId, { highlightText: quotedText, scrollMarginTop: BELOW_HEADER });
}

function nextFrame(): Promise<unknown> {
  return new Promise((resolve) => requestAnimationFrame(resolve));
}
