/*
 * Checks in a real browser where toasts sit and how they treat clicks, since both depend on actual
 * layout. The store outlives each test, so its toast is dismissed afterwards. The long durations
 * keep toasts from closing by themselves in the middle of a test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import '../theme/global.css';
import { showToast, useToastStore } from '../foundation/toastStore';
import { ToastHost } from './ToastHost';

afterEach(() => useToastStore.getState().dismiss());

test('a toast stays above the composer of the open page as it grows, and moves down once it is covered', async () => {
  // A height of 0 stands for a page without a composer.
  const composerHeight = (height: number, isCovered = false) => (
    <>
      <main inert={isCovered}>
        {height > 0 && <div className="qv-bottom-docked-composer" style={{ position: 'fixed', bottom: 0, height }} />}
      </main>
      <ToastHost />
    </>
  );
  const screen = await render(composerHeight(0));
  showToast('Copied to clipboard', 'info', { durationMs: 600_000 });
  const host = screen.container.querySelector('.qv-toast-host') as HTMLElement;
  const distanceFromBottom = () => window.innerHeight - host.getBoundingClientRect().bottom;
  await vi.waitFor(() => expect(distanceFromBottom()).toBeCloseTo(28, 0));
  await screen.rerender(composerHeight(200));
  // A toast keeps 16 px above the composer: 200 + 16 = 216, and further down 260 + 16 = 276.
  // Without a composer, or with one inside an inert page, it rests 28 px above the bottom edge.
  await vi.waitFor(() => expect(distanceFromBottom()).toBeCloseTo(216, 0));
  await screen.rerender(composerHeight(260));
  await vi.waitFor(() => expect(distanceFromBottom()).toBeCloseTo(276, 0));
  await screen.rerender(composerHeight(260, true));
  await vi.waitFor(() => expect(distanceFromBottom()).toBeCloseTo(28, 0));
});

test('a toast closes once its action has run; without an action, clicks pass through', async () => {
  const onAction = vi.fn();
  const screen = await render(
    <>
      <button type="button" aria-label="Composer" style={{ position: 'fixed', inset: 0, width: '100%' }} />
      <ToastHost />
    </>,
  );
  showToast('Copied to clipboard', 'info', { durationMs: 600_000 });
  await expect.element(screen.getByText('Copied to clipboard')).toBeVisible();
  const box = screen.getByText('Copied to clipboard').element().getBoundingClientRect();
  // Asks which element a click just inside the text would hit. It must be the button that fills
  // the window behind the toast.
  expect(document.elementFromPoint(box.x + 5, box.y + 5)?.ariaLabel).toBe('Composer');

  showToast('Link deleted', 'info', { action: { label: 'Undo', onClick: onAction }, durationMs: 600_000 });
  // The store holds one toast at a time, so the new one replaces the first despite its long
  // duration.
  await expect.element(screen.getByText('Copied to clipboard')).not.toBeInTheDocument();
  await screen.getByText('Undo').click();
  expect(onAction).toHaveBeenCalledOnce();
  expect(useToastStore.getState().toast).toBeNull();
});
