/*
 * Shows a text in a dialog, with its line numbers in a separate column, a copy button in the
 * header and the language and size in the footer. Whether it is open is up to the caller, which
 * mounts it and is told through `onClose` when to remove it.
 */
import { useLocale } from '../../i18n/localeStore';
import { Dialog } from '../../kit/dialogs/Dialog';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useCopiedNotice } from '../blocks/useCopiedNotice';
import type { ContextChipContent } from './contextChipContent';
import { contextChipOrigin } from './contextChipOrigins';
import './PastedContentViewer.css';

interface PastedContentViewerProps {
  content: ContextChipContent;
  onClose: () => void;
}

/** Shows the whole text of a pasted block, with line numbers. */
export function PastedContentViewer({ content, onClose }: PastedContentViewerProps) {
  const { t, locale } = useLocale();
  // The counts come with the content and aren't derived from `text` here, so they must agree with
  // it: `lineCount` alone decides how many numbers appear.
  const { text, lineCount, charCount, language, origin, label } = content;
  const chars = charCount.toLocaleString(locale);
  // One string for the whole column, so 3 lines give '1', '2' and '3' joined by line breaks
  // instead of an element each. The column's width follows from the digits: 120 lines need 3 + 3 =
  // 6 ch.
  const lineNumbers = Array.from({ length: lineCount }, (_, index) => index + 1).join('\n');

  return (
    <Dialog
      label={t('pasted_content.viewer.title')}
      width={860}
      className="qv-dialog qv-pasted-viewer"
      backdropClassName="qv-pasted-viewer-backdrop"
      onClose={onClose}
    >
      <header>
        <AppIcon name={contextChipOrigin(origin).icon} size={14} />
        <span className="qv-truncate">{label ?? t('pasted_content.viewer.title')}</span>
        <CopyButton text={text} />
        <TooltipIconButton label={t('common.close')} icon="close" iconSize={14} onClick={onClose} />
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard can scroll it only with the focus */}
      <div className="qv-pasted-viewer-body" tabIndex={0}>
        <pre aria-hidden style={{ width: `${String(lineCount).length + 3}ch` }}>
          {lineNumbers}
        </pre>
        <pre className="selectable">{text}</pre>
      </div>
      <footer>
        {language}
        {' · '}
        {lineCount === 1
          ? t('pasted_content.chip.chars_only', { chars })
          : t('pasted_content.chip.info', { lines: lineCount.toLocaleString(locale), chars })}
      </footer>
    </Dialog>
  );
}

/**
 * Holds the copied state itself, so showing and ending the notice re-renders this button and not
 * the whole text.
 */
function CopyButton({ text }: { text: string }) {
  const { t } = useLocale();
  const [isCopied, copy] = useCopiedNotice();
  return (
    <TooltipIconButton
      label={isCopied ? t('pasted_content.viewer.copied') : t('pasted_content.viewer.copy')}
      icon={isCopied ? 'check' : 'copy'}
      iconSize={14}
      onClick={() => void copy(text)}
    />
  );
}
