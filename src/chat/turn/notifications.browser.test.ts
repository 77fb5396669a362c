import { beforeEach, expect, test, vi } from 'vitest';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { notifyReplyComplete, notifyReplyFailed } from './notifications';

const shown = vi.fn();

class FakeNotification {
  static permission = 'granted';
  onclick: () => void = () => {};
  close = vi.fn();
  constructor(title: string, options: NotificationOptions) {
    shown(title, options.body, options.silent);
  }
}

const REPLY = { conversationTitle: ' Tea ', replyText: '**Green** tea', modelName: 'GPT' };
const focus = (hasFocus: boolean) => window.dispatchEvent(new Event(hasFocus ? 'focus' : 'blur'));

beforeEach(() => {
  shown.mockClear();
  vi.stubGlobal('Notification', FakeNotification);
  useAppSettingsStore.setState({ notificationsEnabled: true, notificationSound: true });
});

test('notifications need a window without the focus, or `force`, and follow the settings', () => {
  focus(true);
  notifyReplyComplete(REPLY);
  notifyReplyFailed();
  expect(shown).not.toHaveBeenCalled();
  notifyReplyComplete(REPLY, { force: true });
  focus(false);
  useAppSettingsStore.setState({ notificationSound: false });
  notifyReplyComplete({ conversationTitle: '', replyText: '![x](y)', modelName: 'GPT' });
  useAppSettingsStore.setState({ notificationsEnabled: false });
  notifyReplyFailed();
  expect(shown.mock.calls).toEqual([
    ['Tea', 'Green tea', false],
    ['GPT', 'The response is ready — tap to view.', true],
  ]);
});

test('a click calls `onClick` and closes the notification', () => {
  focus(false);
  const onClick = vi.fn();
  const notification = notifyReplyComplete(REPLY, { onClick }) as unknown as FakeNotification;
  notification.onclick();
  expect(onClick).toHaveBeenCalledOnce();
  expect(notification.close).toHaveBeenCalledOnce();
});
