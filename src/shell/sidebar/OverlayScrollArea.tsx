import { type ReactNode, useEffect, useRef, useState } from 'react';
import { type ScrollThumb, scrollThumb } from './scrollThumb';
import './OverlayScrollArea.css';

const HIDE_DELAY_MS = 600;

/** A scrolling area whose scroll bar takes no width: while it scrolls, a thumb is drawn over the content. */
export function OverlayScrollArea({ className, children }: { className?: string; children: ReactNode }) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const [thumb, setThumb] = useState<ScrollThumb | null>(null);
  const [isScrolling, setIsScrolling] = useState(false);

  useEffect(() => {
    const element = scroller.current;
    if (!element || !content.current) return;
    let hideTimer: number | undefined;
    const measure = () => setThumb(scrollThumb(element));
    const onScroll = () => {
      measure();
      setIsScrolling(true);
      window.clearTimeout(hideTimer);
      hideTimer = window.setTimeout(() => setIsScrolling(false), HIDE_DELAY_MS);
    };

    element.addEventListener('scroll', onScroll, { passive: true });
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    sizes.observe(content.current);
    return () => {
      window.clearTimeout(hideTimer);
      element.removeEventListener('scroll', onScroll);
      sizes.disconnect();
    };
  }, []);

  return (
    <div className={className ? `qv-overlay-scroll ${className}` : 'qv-overlay-scroll'}>
      <div ref={scroller} className="qv-overlay-scroll-area">
        <div ref={content}>{children}</div>
      </div>
      {thumb && (
        <div
          className="qv-overlay-scroll-thumb"
          style={{ height: thumb.height, translate: `0 ${thumb.top}px`, opacity: isScrolling ? 1 : 0 }}
        />
      )}
    </div>
  );
}
