import { escapeMarkup } from '../escapeMarkup.ts';
import type { HostNotification, HostNotificationOptions } from '../hostTypes.ts';
import type { MessageBuses } from './messageBus.ts';

const service = {
  destination: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};

/** The key that the desktop reports for a click on the notification itself. */
const bodyAction = 'default';

interface Application {
  id: string;
  name: string;
  /** The path of its icon. */
  icon?: string | undefined;
}

/** The desktop's notifications. */
export class Notifications {
  readonly #buses: Pick<MessageBuses, 'call' | 'listen'>;
  readonly #application: Application;
  readonly #shown = new Map<unknown, HostNotificationOptions>();
  #listening: Promise<void> | undefined;

  constructor(buses: Pick<MessageBuses, 'call' | 'listen'>, application: Application) {
    this.#buses = buses;
    this.#application = application;
  }

  /** Resolves to nothing where the desktop shows no notifications. */
  async show(options: HostNotificationOptions): Promise<HostNotification | undefined> {
    const { title, body, actions = [], onClick } = options;
    const { id, name, icon = id } = this.#application;
    const keys = actions.flatMap((action) => [action.id, action.label]);
    try {
      // Shared, or notifications that come at once would each add listeners and see clicks twice.
      this.#listening ??= this.#listen().catch((error) => {
        this.#listening = undefined;
        throw error;
      });
      await this.#listening;
      const capabilities = await this.#buses.call('session', {
        ...service,
        member: 'GetCapabilities',
      });
      const rendersMarkup = Array.isArray(capabilities) && capabilities.includes('body-markup');
      const notification = await this.#buses.call('session', {
        ...service,
        member: 'Notify',
        signature: 'susssasa{sv}i',
        body: [
          name,
          0,
          icon,
          title,
          rendersMarkup ? escapeMarkup(body) : body,
          onClick ? [bodyAction, name, ...keys] : keys,
          { 'desktop-entry': id },
          -1,
        ],
      });
      this.#shown.set(notification, options);
      return { close: () => void this.#close(notification) };
    } catch {
      // No bus, or nobody on it who shows notifications.
      return undefined;
    }
  }

  async #close(notification: unknown): Promise<void> {
    const request = { member: 'CloseNotification', signature: 'u', body: [notification] };
    // Refused when the notification is gone already.
    await this.#buses.call('session', { ...service, ...request }).catch(() => undefined);
  }

  async #listen(): Promise<void> {
    const { destination: sender, path, interface: interfaceName } = service;
    const listen = (member: string, listener: (notification: unknown, key: unknown) => void) =>
      this.#buses.listen(
        'session',
        { sender, path, interfaceName, member },
        (notification, key) => {
          // On a busy machine, it comes together with the id that `show` is about to note.
          setImmediate(listener, notification, key);
        },
      );
    await listen('ActionInvoked', (notification, key) => {
      const options = this.#shown.get(notification);
      if (key === bodyAction) options?.onClick?.();
      else options?.onAction?.(String(key));
    });
    await listen('NotificationClosed', (notification) => {
      this.#shown.get(notification)?.onClose?.();
      this.#shown.delete(notification);
    });
  }
}
