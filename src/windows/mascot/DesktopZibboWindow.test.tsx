/*
 * Renders the window in a real browser against a stubbed bridge, and clicks first an empty corner
 * of the stage, then its middle. The corner must do nothing, while the middle opens the menu or
 * the bubble, depending on the button. The open bubble then serves to check that a click on its
 * text moves the focus into the field.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DesktopZibboWindow } from './DesktopZibboWindow';

test('only the visible pixels of the mascot can be clicked, and a click on its bubble focuses the field', async () => {
  const showContextMenu = vi.fn(async () => {});
  const succeed = async () => ({ success: true });
  const subscribe = () => () => {};
  const bridge = {
    showContextMenu,
    setQuickAskVisible: vi.fn(succeed),
    focusQuickAsk: succeed,
    isUserAway: async () => false,
    getActivity: async () => null,
    onActivity: subscribe,
    getLayout: async () => null,
    onLayout: subscribe,
  };
  vi.stubGlobal('desktopZibboAPI', bridge);
  document.body.style.height = '208px';
  const { container, getByText, getByRole } = await render(<DesktopZibboWindow />);
  container.style.height = '100%';
  const stage = container.querySelector('.desktop-zibbo__pet-stage') as HTMLElement;
  // Until a frame is painted, the hit test reads the poster instead of the canvas.
  await vi.waitUntil(() => stage.querySelector('canvas')?.dataset.painted !== undefined);

  const corner = { position: { x: 4, y: 4 } };
  await userEvent.click(stage, { ...corner, button: 'right' });
  await userEvent.click(stage, corner);
  expect(showContextMenu).not.toHaveBeenCalled();
  expect(bridge.setQuickAskVisible).not.toHaveBeenCalled();
  await userEvent.click(stage, { button: 'right' });
  expect(showContextMenu).toHaveBeenCalledOnce();

  await userEvent.click(stage);
  const field = getByRole('textbox');
  await expect.element(field).toHaveFocus();
  // Keeps the bubble open: it closes if it is empty, or has neither the pointer nor the focus.
  await field.fill('Hello');
  // The pointer has to be on the bubble before the field loses the focus, or the bubble could
  // close before the click.
  await userEvent.hover(getByText('What’s up?'));
  (document.activeElement as HTMLElement).blur();
  await userEvent.click(getByText('What’s up?'));
  await expect.element(field).toHaveFocus();
});
