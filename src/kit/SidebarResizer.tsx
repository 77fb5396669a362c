import type { MouseEvent } from 'react';
import { useLocale } from '../i18n/localeStore';
import { clampSidebarWidth, commitSidebarWidth, SIDEBAR_WIDTH_MAX, SIDEBAR_WIDTH_MIN } from './sidebarWidth';
import { useDelayedTooltip } from './tooltips/useDelayedTooltip';
import './SidebarResizer.css';

/** A press that moves less than this is a click. */
const DRAG_THRESHOLD_PX = 3;
const KEY_STEPS_PX: Record<string, number> = { ArrowLeft: -10, ArrowRight: 10 };

interface SidebarResizerProps {
  width: number;
  /** Called during a drag and on each arrow key. The final width is also stored. */
  onResize: (width: number) => void;
  onCollapse?: () => void;
}

/**
 * The edge of the sidebar. Drag it to resize the sidebar. With `onCollapse`, a click or a drag below the minimum width
 * collapses the sidebar.
 */
export function SidebarResizer({ width, onResize, onCollapse }: SidebarResizerProps) {
  const { t } = useLocale();
  const label = onCollapse ? `${t('sidebar.collapse')} · ${t('sidebar.resize')}` : t('sidebar.resize');
  const tooltip = useDelayedTooltip(label, { placement: 'right' });

  function startDrag(event: MouseEvent) {
    if (event.button !== 0) return;
    event.preventDefault();
    const startX = event.clientX;
    const sign = signOf(event.currentTarget);
    const drag = new AbortController();
    let dragged: number | null = null;

    const end = () => {
      drag.abort();
      document.documentElement.classList.remove('qv-is-resizing');
      if (dragged !== null) commitSidebarWidth(dragged);
    };
    document.documentElement.classList.add('qv-is-resizing');

    const onMove = (move: globalThis.MouseEvent) => {
      const distance = (move.clientX - startX) * sign;
      if (dragged === null && Math.abs(distance) < DRAG_THRESHOLD_PX) return;
      const wanted = width + distance;
      dragged = clampSidebarWidth(wanted);
      onResize(dragged);
      if (onCollapse && wanted < SIDEBAR_WIDTH_MIN) {
        end();
        onCollapse();
      }
    };
    const onRelease = () => {
      end();
      if (dragged === null) onCollapse?.();
    };
    window.addEventListener('mousemove', onMove, { signal: drag.signal });
    window.addEventListener('mouseup', onRelease, { signal: drag.signal });
  }

  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: an <hr> can't be dragged */}
      <div
        {...tooltip.triggerProps}
        role="separator"
        tabIndex={onCollapse && 0}
        aria-orientation="vertical"
        aria-label={label}
        aria-valuemin={SIDEBAR_WIDTH_MIN}
        aria-valuemax={SIDEBAR_WIDTH_MAX}
        aria-valuenow={width}
        className="qv-sidebar-resizer"
        onMouseDown={(event) => {
          tooltip.triggerProps.onMouseDown();
          startDrag(event);
        }}
        onKeyDown={(event) => {
          const step = KEY_STEPS_PX[event.key];
          if (step) {
            const next = clampSidebarWidth(width + step * signOf(event.currentTarget));
            onResize(next);
            commitSidebarWidth(next);
          } else if (event.key === 'Enter' || event.key === ' ') onCollapse?.();
          else return;
          event.preventDefault();
        }}
      />
      {tooltip.element}
    </>
  );
}

/**
 * Returns 1, or -1 in right-to-left languages, where the sidebar is on the right and moving right makes it narrower.
 */
const signOf = (edge: Element) => (getComputedStyle(edge).direction === 'rtl' ? -1 : 1);
