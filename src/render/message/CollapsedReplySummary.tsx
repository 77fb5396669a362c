/*
 * Renders a collapsed reply as one button that shows a Markdown excerpt and the word count, and
 * that expands the reply when clicked. Both values are derived from the same content and kept
 * until it changes.
 */
import { type MouseEvent, useMemo } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { MarkdownContent } from '../markdown/MarkdownContent';
import { countReplyWords, replyExcerpt } from './replyExcerpt';
import './CollapsedReplySummary.css';

const REPLY_EXCERPT_CHARS = 200;

interface CollapsedReplySummaryProps {
  content: string;
  /**
   * Gets the click event, because AssistantReply hands it to stayAtMessage before it expands the
   * reply.
   */
  onExpand: (event: MouseEvent) => void;
}

/** Shown in place of a collapsed reply: its beginning and its length. */
export function CollapsedReplySummary({ content, onExpand }: CollapsedReplySummaryProps) {
  const { t } = useLocale();
  // If the excerpt is empty, its element is left out and the button shows just the line with the
  // size.
  const excerpt = useMemo(() => replyExcerpt(content, REPLY_EXCERPT_CHARS), [content]);
  // Memoized like the excerpt, so that a render caused by the tooltip doesn't count a long text
  // again.
  const wordCount = useMemo(() => countReplyWords(content), [content]);
  const tooltip = useDelayedTooltip(t('chat.collapse.expand_hint'));
  return (
    <>
      <button
        type="button"
        className="qv-collapsed-reply"
        aria-expanded={false}
        onClick={onExpand}
        {...tooltip.triggerProps}
      >
        {excerpt && (
          <span className="qv-collapsed-reply-excerpt">
            <MarkdownContent
              className="qv-collapsed-reply-excerpt-md"
              content={excerpt}
              fontSize={12.5}
              allowRemoteImages={false}
              codeActions="portable"
            />
          </span>
        )}
        <span className="qv-collapsed-reply-size">
          <AppIcon name="chevronsDown" size={12} />
          {t('chat.collapse.summary', { count: wordCount })}
        </span>
      </button>
      {tooltip.element}
    </>
  );
}
