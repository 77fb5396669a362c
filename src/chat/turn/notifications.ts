import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { markdownPreview } from '../../foundation/text/markdownPlainText';
import { truncateWithEllipsis } from '../../foundation/text/truncateWithEllipsis';
import { t } from '../../i18n/translate';

const APP_LOGO_URL = '/icon-192.png';
const DEFAULT_AUTO_CLOSE_MS = 6000;
const TITLE_MAX_CODE_POINTS = 60;
const BODY_MAX_CODE_POINTS = 120;

interface NotificationRequest {
  title: string;
  body: string;
  icon?: string;
  onClick?: () => void;
  /** 0 keeps the notification until the user closes it. */
  autoCloseMs?: number;
  /** Shows it even while the window has the focus. */
  force?: boolean;
}

let isWindowFocused = globalThis.document?.hasFocus() ?? true;
globalThis.window?.addEventListener?.('focus', () => {
  isWindowFocused = true;
});
globalThis.window?.addEventListener?.('blur', () => {
  isWindowFocused = false;
});

/** Asks the user for permission, unless they have already decided. */
export async function requestNotificationPermission(): Promise<NotificationPermission | 'unsupported'> {
  if (!('Notification' in globalThis)) return 'unsupported';
  return Notification.permission === 'default' ? Notification.requestPermission() : Notification.permission;
}

/**
 * Returns null if notifications are switched off or not permitted, or if the window has the focus and `force` isn't
 * set.
 */
export function showDesktopNotification(request: NotificationRequest): Notification | null {
  const { notificationsEnabled, notificationSound } = useAppSettingsStore.getState();
  if (!notificationsEnabled || (isWindowFocused && !request.force)) return null;
  if (!('Notification' in globalThis) || Notification.permission !== 'granted') return null;

  const { title, body, icon = APP_LOGO_URL, onClick, autoCloseMs = DEFAULT_AUTO_CLOSE_MS } = request;
  const data = { openLabel: t('settings.pet.open_activity') };
  const notification = new Notification(title, { body, icon, silent: !notificationSound, data });
  notification.onclick = () => {
    window.focus();
    onClick?.();
    notification.close();
  };
  if (autoCloseMs > 0) setTimeout(() => notification.close(), autoCloseMs);
  return notification;
}

interface CompletedReply {
  conversationTitle: string;
  /** Markdown. */
  replyText: string;
  modelName: string;
}

export function notifyReplyComplete(
  { conversationTitle, replyText, modelName }: CompletedReply,
  options: Pick<NotificationRequest, 'onClick' | 'force'> = {},
): Notification | null {
  return showDesktopNotification({
    title:
      truncateWithEllipsis(conversationTitle, TITLE_MAX_CODE_POINTS) ||
      modelName.trim() ||
      t('notification.response_complete.title'),
    body: markdownPreview(replyText, BODY_MAX_CODE_POINTS) || t('notification.response_complete.empty_preview'),
    ...options,
  });
}

export function notifyReplyFailed(onClick?: () => void): Notification | null {
  return showDesktopNotification({
    title: t('notification.response_error.title'),
    body: t('notification.response_error.body'),
    onClick,
  });
}
