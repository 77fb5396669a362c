/*
 * Lays out one column per response and tracks whether any are hidden to the left or right. The ref
 * callback measures the row whenever it scrolls or changes size, and the result decides which
 * arrow buttons are rendered. Buttons and mouse wheel both end in `move`, which does the actual
 * scrolling.
 */
import { useCallback, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import type { CommitteeSession } from '../committeeState';
import { CommitteeResponseColumn } from './CommitteeResponseColumn';
import { committeeQuestion } from './committeeQuestion';
import './CommitteeColumns.css';

/** Tolerance for the end of the row. */
const END_PX = 10;
/**
 * Least distance of a button press: 80% of a 200 px wide row would be only 160 px, so 200 is used.
 */
const MIN_STEP_PX = 200;

interface CommitteeColumnsProps {
  session: CommitteeSession;
  bestModelId: string | undefined;
}

/** The answers side by side. The row scrolls if they don't fit. */
export function CommitteeColumns({ session, bestModelId }: CommitteeColumnsProps) {
  const { t } = useLocale();
  const [row, setRow] = useState<HTMLElement | null>(null);
  const [hidden, setHidden] = useState({ before: false, after: false });

  // The empty dependency list keeps this callback the same between renders. Otherwise React would
  // remove and add the listeners again on each render.
  const observe = useCallback((element: HTMLElement | null) => {
    setRow(element);
    if (!element) return;
    const measure = () => {
      const before = element.scrollLeft > END_PX;
      const after = roomAfter(element) > END_PX;
      // Returning the last object lets React skip the render, as scrolling calls this very often.
      setHidden((last) => (last.before === before && last.after === after ? last : { before, after }));
    };
    const turn = (event: WheelEvent) => turnSideways(event, element);
    // The observer also reports once when it starts observing, which gives the first measurement
    // before anyone scrolls.
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    element.addEventListener('scroll', measure, { passive: true });
    // Must not be passive, because `turnSideways` calls `preventDefault`, which passive listeners
    // can't do.
    element.addEventListener('wheel', turn, { passive: false });
    return () => {
      sizes.disconnect();
      element.removeEventListener('scroll', measure);
      element.removeEventListener('wheel', turn);
    };
  }, []);

  const scroll = (direction: -1 | 1) => () =>
    row && move(row, direction * Math.max(MIN_STEP_PX, row.clientWidth * 0.8));

  return (
    <>
      <div ref={observe} className="qv-committee-columns">
        {Object.values(session.responses).map((response) => (
          <CommitteeResponseColumn
            key={response.id}
            response={response}
            question={committeeQuestion(session)}
            messageId={session.messageId}
            isBestAnswer={response.model.id === bestModelId}
          />
        ))}
      </div>
      {hidden.before && (
        <div className="qv-committee-more is-before">
          <button type="button" aria-label={t('committee.compare_prev')} onClick={scroll(-1)}>
            <AppIcon name="chevronLeft" size={16} />
          </button>
        </div>
      )}
      {hidden.after && (
        <div className="qv-committee-more">
          <button type="button" aria-label={t('committee.compare_next')} onClick={scroll(1)}>
            <AppIcon name="chevronRight" size={16} />
          </button>
        </div>
      )}
    </>
  );
}

/**
 * Pixels still hidden on the right: content of 1500 px in a row of 1000 px, scrolled by 300,
 * leaves 200.
 */
const roomAfter = (row: HTMLElement) => row.scrollWidth - row.clientWidth - row.scrollLeft;

/**
 * Scrolls the row with an ordinary mouse wheel, unless it is at its end or the answer under the pointer can scroll
 * itself.
 */
function turnSideways(event: WheelEvent, row: HTMLElement): void {
  const { deltaX, deltaY, shiftKey, ctrlKey, target } = event;
  // Sideways gestures and Shift already scroll horizontally, and Ctrl with the wheel zooms, so
  // these stay with the browser.
  if (deltaX !== 0 || shiftKey || ctrlKey) return;
  const body = target instanceof Element ? target.closest('.qv-committee-column-body') : null;
  if (body && body.scrollHeight > body.clientHeight) return;
  // Compares with 1 instead of 0, since scroll positions can be fractions of a pixel. Returning
  // before `preventDefault` lets the page scroll on.
  if ((deltaY < 0 ? row.scrollLeft : roomAfter(row)) < 1) return;
  event.preventDefault();
  // Scrolls by whole columns, because the row would snap back after a smaller step.
  move(row, Math.sign(deltaY) * (row.firstElementChild?.clientWidth ?? 0));
}

function move(row: HTMLElement, left: number): void {
  const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
  row.scrollBy({ left, behavior: isCalm ? 'instant' : 'smooth' });
}
