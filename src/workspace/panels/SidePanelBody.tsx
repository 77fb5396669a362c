import type { ComponentProps, RefObject } from 'react';
import { useScrollingClass } from '../../kit/lists/useScrollingClass';

/** The part of a side panel that scrolls. */
export function SidePanelBody({
  ref,
  className = '',
  ...rest
}: ComponentProps<'div'> & { ref?: RefObject<HTMLDivElement | null> }) {
  const scroller = useScrollingClass(ref);
  return (
    <div
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll what has the focus
      tabIndex={0}
      {...rest}
      ref={scroller}
      className={`qv-side-panel-body scrollbar-autohide ${className}`.trimEnd()}
    />
  );
}
