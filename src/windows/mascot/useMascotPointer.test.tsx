/*
 * Checks in a real browser that a leave event counts only if the pointer's screen position differs
 * from the last one that the hook saw.
 */
import { useRef } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useMascotPointer } from './useMascotPointer';

function Mascot() {
  const stage = useRef<HTMLDivElement>(null);
  const { isOnMascot, areaProps } = useMascotPointer(stage);
  return (
    <main {...areaProps}>
      <div ref={stage} data-testid="stage" style={{ width: 100, height: 100 }}>
        <canvas data-painted ref={(canvas) => canvas?.getContext('2d')?.fillRect(0, 0, 300, 150)} />
      </div>
      {isOnMascot ? 'on' : 'off'}
    </main>
  );
}

test('only a pointer that moves can leave the mascot', async () => {
  // The hook notes its start at 0 ms. The jump to 5000 then exceeds its arrival time of 1000 ms,
  // without which the hover would be ignored.
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  const screen = await render(<Mascot />);
  now.mockReturnValue(5000);
  const main = screen.container.querySelector('main') as HTMLElement;
  let place = { screenX: 0, screenY: 0 };
  main.addEventListener('pointermove', ({ screenX, screenY }) => {
    place = { screenX, screenY };
  });
  await userEvent.hover(screen.getByTestId('stage'));
  await expect.element(screen.getByText('on')).toBeVisible();

  // React derives `onPointerLeave` from `pointerout`, so that is the event to send. The first call
  // repeats the recorded position, the second is 200 pixels away.
  const leaveAt = (screenX: number) =>
    main.dispatchEvent(new PointerEvent('pointerout', { ...place, screenX, bubbles: true }));
  leaveAt(place.screenX);
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))); // renders a change
  await expect.element(screen.getByText('on')).toBeVisible();
  leaveAt(place.screenX + 200);
  await expect.element(screen.getByText('off')).toBeVisible();
});
