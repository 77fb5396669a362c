import { type BusClient, dictionary } from './busClient';

const SERVICE = 'org.freedesktop.Notifications';
const PATH = '/org/freedesktop/Notifications';

export interface DesktopNotification {
  title: string;
  body: string;
  /** What a click does, such as "Open". */
  openLabel: string;
  /** The path of an image file. */
  icon: string;
  isSilent: boolean;
  onClick(): void;
  onClose(): void;
}

/**
 * Shows notifications under the app's own name. The browser's notifications have the browser's name, a URL and a button
 * for its settings.
 */
export class Notifications {
  readonly #open = new Map<number, DesktopNotification>();
  #listening: Promise<void> | null = null;

  constructor(
    private readonly bus: BusClient,
    private readonly appName: string,
  ) {}

  /** Resolves to the notification's id. Rejects if this desktop shows no notifications. */
  async show(notification: DesktopNotification): Promise<number> {
    this.#listening ??= this.#listen();
    await this.#listening;
    const { title, body, openLabel, icon, isSilent } = notification;
    const id = await this.bus.call<number>(SERVICE, PATH, `${SERVICE}.Notify`, 'susssasa{sv}i', [
      this.appName,
      0,
      icon,
      title,
      escapeMarkup(body),
      // Runs when the notification is clicked. XFCE shows a button for it instead, and only if it has a label.
      ['default', openLabel],
      dictionary({ 'suppress-sound': ['b', isSilent] }),
      -1,
    ]);
    this.#open.set(id, notification);
    return id;
  }

  close(id: number): void {
    this.bus.call(SERVICE, PATH, `${SERVICE}.CloseNotification`, 'u', [id]).catch(() => {}); // already closed
  }

  async #listen(): Promise<void> {
    await this.bus.listen(`${SERVICE}.ActionInvoked`, ({ body = [] }) => {
      this.#open.get(body[0] as number)?.onClick();
    });
    await this.bus.listen(`${SERVICE}.NotificationClosed`, ({ body = [] }) => {
      const id = body[0] as number;
      this.#open.get(id)?.onClose();
      this.#open.delete(id);
    });
  }
}

/** Desktops interpret the body as markup. */
function escapeMarkup(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}
