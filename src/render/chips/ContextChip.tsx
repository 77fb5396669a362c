/*
 * Draws a chip for one piece of context and picks its form by `origin`. Quotes and image styles
 * have their own components; everything else becomes a text chip with a name, a caption and a
 * size, which opens a viewer with the content.
 */
import { useState } from 'react';
import { formatDecimal } from '../../i18n/formatDecimal';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { FileTypeBadge } from '../../kit/icons/FileTypeBadge';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { ChipRemoveButton } from './ChipRemoveButton';
import type { ContextChipProps } from './contextChipContent';
import { contextChipOrigin } from './contextChipOrigins';
import { ImageStyleReferenceChip } from './ImageStyleReferenceChip';
import { PastedContentViewer } from './PastedContentViewer';
import { ReplyQuoteChip } from './ReplyQuoteChip';
import './ContextChip.css';

/**
 * Calls no hooks itself, which allows the early returns. Each form keeps its state in its own
 * component.
 */
export function ContextChip({ content, onRemove }: ContextChipProps) {
  if (content.origin === 'quote') return <ReplyQuoteChip content={content} onRemove={onRemove} />;
  // This form takes no `onRemove`, so it has no remove button even if the caller passes a handler.
  if (content.origin === 'image-style') return <ImageStyleReferenceChip content={content} />;
  return <TextChip content={content} onRemove={onRemove} />;
}

function TextChip({ content, onRemove }: ContextChipProps) {
  const { t } = useLocale();
  const [isOpen, setIsOpen] = useState(false);
  const { icon, captionKey } = contextChipOrigin(content.origin);
  // The language stands in for a missing label. The name is also given to the remove button, so
  // that its accessible label says what is removed.
  const name = content.label ?? content.language;
  // These origins show a badge chosen from the name instead of the origin's icon, and their size
  // leaves out the line count.
  const isFile = content.origin === 'notebook-source' || content.origin === 'project-file';
  const chars = formatChipCount(content.charCount);
  const size =
    isFile || content.lineCount === 1
      ? t('pasted_content.chip.chars_only', { chars })
      : t('pasted_content.chip.info', { lines: content.lineCount, chars });

  // The remove button and the viewer are siblings of the open button, so clicks in them don't
  // bubble to its handler and open the viewer.
  return (
    <div className="qv-context-chip">
      <TooltipButton
        className="qv-context-chip-open"
        tooltip={t('pasted_content.viewer.title')}
        onClick={() => setIsOpen(true)}
      >
        {isFile ? (
          <FileTypeBadge fileName={name} size={28} />
        ) : (
          <span className="qv-context-chip-icon">
            <AppIcon name={icon} size={13} />
          </span>
        )}
        <span className="qv-context-chip-text">
          <span className="qv-context-chip-name qv-truncate">{name}</span>
          <span className="qv-context-chip-size qv-truncate">{`${t(captionKey)} · ${size}`}</span>
        </span>
      </TooltipButton>
      {onRemove && (
        <ChipRemoveButton
          size="small"
          label={t('pasted_content.chip.remove')}
          target={name}
          onClick={() => onRemove(content.id)}
        />
      )}
      {isOpen && <PastedContentViewer content={content} onClose={() => setIsOpen(false)} />}
    </div>
  );
}

/** Formats a number: exact below 1,000, and otherwise in thousands with one decimal. */
function formatChipCount(count: number): string {
  // 999 stays as it is, 1000 is the first count to be divided, and 1500 reaches `formatDecimal` as
  // 1.5.
  return count < 1000 ? String(count) : `${formatDecimal(count / 1000, 1)}K`;
}
