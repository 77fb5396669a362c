/*
 * Checks in a real browser that a file drag over an area is reported as ended when it moves
 * elsewhere, even after the element it entered has been removed. The drags are sent through the
 * Chrome DevTools Protocol.
 */
import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { acceptFileDrops } from './acceptFileDrops';

/** Drags a file to an element, as the desktop does. */
async function dragTo(element: Element): Promise<void> {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, window.innerWidth);
  // The test page may be in a scaled frame, but the protocol wants positions in the outer page.
  // With a 640 px frame at 20 showing a page 1280 px wide, the scale is 0.5, and an element at 100
  // is hit at 20 + 109 × 0.5 = 74.5.
  const scale = frame.width / window.innerWidth;
  const { left, top } = element.getBoundingClientRect();
  const place = { x: frame.left + (left + 9) * scale, y: frame.top + (top + 9) * scale };
  const data = { items: [], files: ['/report.txt'], dragOperationsMask: 1 };
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  await session.send('Input.dispatchDragEvent', { type: 'dragEnter', ...place, data });
}

test('the end of a drag is noticed even if the element under the pointer was removed', async () => {
  document.body.innerHTML = '<main><p>Growing</p><p>Reply</p></main><footer>Elsewhere</footer>';
  const [area, first, second, elsewhere] = document.querySelectorAll<HTMLElement>('main, p, footer');
  if (!area || !first || !second || !elsewhere) throw new Error('The page is incomplete');
  const onDragOverChange = vi.fn();
  acceptFileDrops(area, { onDrop: () => {}, onDragOverChange });
  await dragTo(first);
  await vi.waitFor(() => expect(onDragOverChange).toHaveBeenLastCalledWith(true));
  // Once detached, the paragraph no longer passes its events up to the area.
  first.remove();
  await dragTo(second);
  await dragTo(elsewhere);
  await vi.waitFor(() => expect(onDragOverChange).toHaveBeenLastCalledWith(false));
});
