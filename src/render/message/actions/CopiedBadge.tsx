import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { useCloseOnScroll } from './SelectionActionMenu';
import './CopiedBadge.css';

const SHOWN_MS = 1300;
const MARGIN = 8;

interface CopiedBadgeProps {
  /** The position of the copied text, in window pixels. */
  rect: DOMRect;
  onClose: () => void;
}

export function CopiedBadge({ rect, onClose }: CopiedBadgeProps) {
  const { t } = useLocale();
  const badge = useRef<HTMLDivElement>(null);
  const [position, setPosition] = useState<{ top: number; left: number } | null>(null);
  useCloseOnScroll(onClose);

  useLayoutEffect(() => {
    if (badge.current) setPosition(placeCopiedBadge(rect, badge.current.offsetWidth, badge.current.offsetHeight));
  }, [rect]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the time counts from the moment when the badge appears
  useEffect(() => {
    const timer = setTimeout(onClose, SHOWN_MS);
    return () => clearTimeout(timer);
  }, [rect]);

  return createPortal(
    <div ref={badge} role="status" className="qv-copied-badge" style={position ?? { visibility: 'hidden' }}>
      <AppIcon name="check" size={14} color="var(--text-success)" />
      {t('chat.context_menu.copied')}
    </div>,
    document.body,
  );
}

/** Returns a position above the text, or below it if there is no space. */
export function placeCopiedBadge(rect: DOMRect, width: number, height: number): { top: number; left: number } {
  const clamp = (value: number, end: number) => Math.max(MARGIN, Math.min(value, end - MARGIN));
  const above = rect.top - height - MARGIN;
  return {
    left: clamp(rect.left + rect.width / 2 - width / 2, window.innerWidth - width),
    top: clamp(above < MARGIN ? rect.bottom + MARGIN : above, window.innerHeight - height),
  };
}
