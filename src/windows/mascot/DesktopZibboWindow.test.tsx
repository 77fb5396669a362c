import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DesktopZibboWindow } from './DesktopZibboWindow';

test('only what is to be seen of him can be clicked, and a click anywhere on his bubble leads to its field', async () => {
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
  const stage = container.querySelector('.qv-mascot-stage') as HTMLElement;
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
  // A bubble that is empty, or that nobody is at, goes by itself.
  await field.fill('Hello');
  await userEvent.hover(getByText('What’s up?'));
  (document.activeElement as HTMLElement).blur();
  await userEvent.click(getByText('What’s up?'));
  await expect.element(field).toHaveFocus();
});
