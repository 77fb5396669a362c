/*
 * Renders thoughts as a header button with a body that opens below it. The state keeps the view
 * that the user chose, and the view on screen is derived from it and from whether the block still
 * streams. A closed block opens as a live window during the stream and as a peek afterwards; the
 * peek leads to the full text and back. Each view renders its text through `Thoughts`, and the two
 * of limited height also measure it, to find out whether it is cut.
 */
import { type MouseEvent, memo, useRef, useState } from 'react';
import type { ThinkingContentBlock } from '../../foundation/records/contentBlock';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { MarkdownContent } from '../markdown/MarkdownContent';
import { usePrecisePointerDesktop } from '../markdown/messageFontSize';
import { formatElapsed } from './formatElapsed';
import { RunningTime } from './RunningTime';
import { useIsTall } from './useIsTall';
import { useRunningTime } from './useRunningTime';
import './replySteps.css';
import './ThinkingBlock.css';

/** "live" shows the newest words, "peek" the beginning of the finished text. */
type View = 'live' | 'peek' | 'full';

interface ThinkingBlockProps {
  block: ThinkingContentBlock;
  /** Whether the thoughts were cut off. */
  isCutOff?: boolean;
}

/** Shows what a model thought before its answer: a single line that opens. */
export const ThinkingBlock = memo(function ThinkingBlock({ block, isCutOff = false }: ThinkingBlockProps) {
  const { text, isStreaming, durationMs } = block;
  const { t } = useLocale();
  const header = useRef<HTMLButtonElement>(null);
  const runningMs = useRunningTime(isStreaming);
  // `null` means closed. The value may still be "live" after the stream has ended; it then counts
  // as closed, so the next click on the header stores "peek".
  const [openedAs, setOpenedAs] = useState<View | null>(null);
  // The live window closes when the thoughts are complete, so that the answer moves into its place.
  const view = openedAs === 'live' && !isStreaming ? null : openedAs;
  // A running block can be opened before its first words arrive, and its body follows with them. A
  // finished block without text has nothing to show, so its button is disabled.
  const canOpen = isStreaming || text !== '';

  // The view around this one may be clickable as a whole.
  const show = (next: View | null) => (event: MouseEvent) => {
    event.stopPropagation();
    // "Show more" is removed by its own click, and would take the keyboard focus with it.
    if (event.detail === 0) header.current?.focus();
    // A click made with the keyboard has a `detail` of 0, one made with the mouse at least 1. Only
    // the former moves the focus to the header.
    setOpenedAs(next);
  };

  // The header closes whichever view is open, the full one included. A `durationMs` of 0 counts as
  // not recorded, and the time measured by this component is shown instead.
  return (
    <div className="qv-thinking-block">
      <button
        ref={header}
        type="button"
        className="qv-reply-step"
        aria-expanded={view !== null}
        disabled={!canOpen}
        onClick={show(view ? null : isStreaming ? 'live' : 'peek')}
      >
        {isStreaming ? (
          <>
            <span className="shimmer qv-reply-step-live">{t('thinking.thinking')}</span>
            <RunningTime elapsedMs={runningMs} />
          </>
        ) : (
          t('thinking.thought_for', { duration: formatElapsed(durationMs || runningMs) })
        )}
        {canOpen && <AppIcon name="chevronRight" size={13} className="qv-reply-step-arrow" />}
      </button>
      {view && text && (
        <div className="qv-thinking-timeline">
          <div className="qv-thinking-rail" aria-hidden>
            <AppIcon name="thinkingTime" size={16} className={isStreaming ? 'is-breathing' : undefined} />
            <span />
            {!isStreaming && <AppIcon name="success" size={16} />}
          </div>
          <div className="qv-thinking-body">
            {view === 'live' && <LiveThoughts text={text} />}
            {view === 'peek' && <PeekedThoughts text={text} isCutOff={isCutOff} onShowMore={show('full')} />}
            {view === 'full' && (
              <>
                <Thoughts text={text} isCutOff={isCutOff} />
                <button type="button" className="qv-thinking-less" onClick={show('peek')}>
                  {t('thinking.show_less')}
                </button>
              </>
            )}
            {!isStreaming && <div className="qv-thinking-done">{t('thinking.done')}</div>}
          </div>
        </div>
      )}
    </div>
  );
});

/**
 * These two values set no height. They only decide when a text counts as cut, so they have to
 * match the heights of the window and the peek on the page.
 */
const LIVE_WINDOW_PX = 110;
const PEEK_PX = 184;

function LiveThoughts({ text }: { text: string }) {
  // The ref belongs on the inner element, since the outer one is limited in height and can't tell
  // how tall the text is. The extra pixel keeps a text of exactly 110 px from counting as cut.
  const [isCut, observe] = useIsTall(LIVE_WINDOW_PX + 1);
  return (
    <div className={isCut ? 'qv-thinking-window is-cut' : 'qv-thinking-window'}>
      <div ref={observe}>
        <Thoughts text={text} isStreaming />
      </div>
    </div>
  );
}

interface PeekedThoughtsProps {
  text: string;
  isCutOff: boolean;
  onShowMore: (event: MouseEvent) => void;
}

/**
 * A text that fits gets no "Show more" button, so the full view can be reached only from a text
 * that is cut.
 */
function PeekedThoughts({ text, isCutOff, onShowMore }: PeekedThoughtsProps) {
  const { t } = useLocale();
  const [isCut, observe] = useIsTall(PEEK_PX + 1);
  return (
    <div className={isCut ? 'qv-thinking-peek is-cut' : 'qv-thinking-peek'}>
      <div ref={observe}>
        <Thoughts text={text} isCutOff={isCutOff} />
      </div>
      {isCut && (
        <div className="qv-thinking-more">
          <button type="button" className="qv-button qv-button--plain qv-button--small" onClick={onShowMore}>
            {t('thinking.show_more')}
          </button>
        </div>
      )}
    </div>
  );
}

interface ThoughtsProps {
  text: string;
  isStreaming?: boolean;
  isCutOff?: boolean;
}

function Thoughts({ text, isStreaming = false, isCutOff }: ThoughtsProps) {
  // `usePrecisePointerDesktop` is a hook although it is called inside the JSX: it has to run on
  // every render and must not move behind a condition.
  return (
    <MarkdownContent
      className="qv-thinking-text"
      content={text}
      codeActions="portable"
      fontSize={usePrecisePointerDesktop() ? 13 : 12}
      streamingEffect={isStreaming ? 'soft' : undefined}
      isCutOff={isCutOff}
      isGradual
    />
  );
}
