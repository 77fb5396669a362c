/*
 * Walks one mounted hook through the cases that block the offer, then through the one that allows
 * it. Time is faked, so the calm period passes at once. A blocked offer isn't retried by itself,
 * so each case finishes a new reply to start the timer again.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import type { ActiveStream } from '../../chat/chatState';
import { useChatStore } from '../../chat/chatStore';
import { changeDraft } from '../../composer/composerDrafts';
import { installFakeHost } from '../../foundation/device/installFakeHost.testing';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useShortcutOffer } from './useShortcutOffer';

test('the keys for Quick Ask are offered once, while the user reads a reply and has written nothing', async () => {
  const host = installFakeHost();
  const offers = () => host.sent('quick-ask:offer-keys').length;
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // The hook compares the state before and after, so the stream has to be there first and then
  // vanish.
  const finishReply = () => {
    useChatStore.setState({ selectedConversationId: 'c1', streamingMap: { c1: {} as ActiveStream } });
    useChatStore.setState({ streamingMap: {} });
  };
  await renderHook(() => useShortcutOffer(true));
  vi.advanceTimersByTime(60_000);
  expect(offers()).toBe(0);

  finishReply();
  changeDraft('c1', { text: 'And' });
  vi.advanceTimersByTime(60_000);
  expect(offers()).toBe(0);

  changeDraft('c1', { text: '' });
  finishReply();
  useChatStore.setState({ chatView: 'file-library' });
  vi.advanceTimersByTime(60_000);
  expect(offers()).toBe(0);
  useChatStore.setState({ chatView: 'conversation' });

  finishReply();
  const dialog = await render(
    <Dialog label="Settings" onClose={vi.fn()}>
      Settings
    </Dialog>,
  );
  vi.advanceTimersByTime(60_000);
  expect(offers()).toBe(0);
  await dialog.unmount();

  finishReply();
  vi.advanceTimersByTime(2900);
  // The key at 2900 ms restarts the 3000 ms. Another 2900 ms is still too short, and the last 100
  // completes it. The reply after that brings no second offer, as the hook has unsubscribed.
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }));
  vi.advanceTimersByTime(2900);
  expect(offers()).toBe(0);
  vi.advanceTimersByTime(100);
  finishReply();
  vi.advanceTimersByTime(60_000);
  expect(offers()).toBe(1);
});
