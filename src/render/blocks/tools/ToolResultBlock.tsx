/*
 * Renders a tool's output as highlighted HTML with a copy button, and adds an expand button for
 * long output and the duration if it is above zero. The output's length and the expanded state
 * together decide whether only a preview is highlighted. The copy button takes the full output in
 * both states.
 */
import { memo, useMemo, useState } from 'react';
import type { ToolResultContentBlock } from '../../../foundation/records/contentBlock';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { formatElapsed } from '../formatElapsed';
import { useCopiedNotice } from '../useCopiedNotice';
import { highlightToolOutput } from './highlightToolOutput';
import './ToolResultBlock.css';

/**
 * Counted in UTF-16 units. An output of exactly 300 is shown whole, and one of 301 is cut.
 */
const PREVIEW_LENGTH = 300;

/** Shows the output of a tool. A long output is cut off until the user expands it. */
export const ToolResultBlock = memo(function ToolResultBlock({ block }: { block: ToolResultContentBlock }) {
  const { output, isError, durationMs } = block;
  const { t } = useLocale();
  const [isExpanded, setIsExpanded] = useState(false);
  // Every successful copy restarts the two seconds, so the notice ends two seconds after the last
  // one.
  const [isCopied, copy] = useCopiedNotice(2000);
  // Stays true after expanding, which keeps the button there to collapse the text again. `isCut`
  // is the value that changes with a click.
  const isLong = output.length > PREVIEW_LENGTH;
  const isCut = isLong && !isExpanded;
  // Highlights only the visible part, because the output may be huge.
  const html = useMemo(
    () => highlightToolOutput(isCut ? output.slice(0, PREVIEW_LENGTH) : output, isError),
    [output, isError, isCut],
  );
  // Must stay below the hooks: React needs the same hooks on every render, also when an empty
  // output is filled later. The duration is left out too in this case.
  if (!output) return null;

  return (
    <div className="qv-tool-result">
      <div className={isError ? 'qv-tool-output is-error' : 'qv-tool-output'}>
        <button type="button" className="qv-tool-copy" onClick={() => copy(output)}>
          <AppIcon name={isCopied ? 'check' : 'copy'} size={12} />
          {isCopied ? t('tool_result.copied') : t('tool_result.copy')}
        </button>
        <div className={isCut ? 'qv-tool-output-text is-cut selectable' : 'qv-tool-output-text selectable'}>
          {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the output is escaped before it is highlighted */}
          <span dangerouslySetInnerHTML={{ __html: html }} />
          {isCut && '…'}
        </div>
        {isLong && (
          <button
            type="button"
            className={isCut ? 'qv-tool-expand is-over-text' : 'qv-tool-expand'}
            aria-expanded={isExpanded}
            onClick={() => setIsExpanded(!isExpanded)}
          >
            {isCut ? t('tool_result.show_all') : t('tool_result.show_less')}
            <AppIcon name={isCut ? 'chevronDown' : 'chevronUp'} size={12} />
          </button>
        )}
      </div>
      {durationMs > 0 && <div className="qv-tool-duration">{formatElapsed(durationMs)}</div>}
    </div>
  );
});
