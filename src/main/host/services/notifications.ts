import { escapeMarkup } from '../escapeMarkup.ts';
import type { HostNotificationOptions } from '../hostTypes.ts';
import type { MessageBuses } from './messageBus.ts';

const service = {
  destination: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  interface: 'org.freedesktop.Notifications',
};

/** The key that the desktop reports for a click on the notification itself. */
const bodyAction = 'default';

/** The desktop's notifications. */
export class Notifications {
  readonly #buses: MessageBuses;
  readonly #application: { id: string; name: string };
  readonly #shown = new Map<unknown, HostNotificationOptions>();
  #isListening = false;

  constructor(buses: MessageBuses, application: { id: string; name: string }) {
    this.#buses = buses;
    this.#application = application;
  }

  /** Shows a notification; false where the desktop has none. */
  async show(options: HostNotificationOptions): Promise<boolean> {
    const { title, body, actions = [], onClick } = options;
    const { id, name } = this.#application;
    const keys = actions.flatMap((action) => [action.id, action.label]);
    try {
      if (!this.#isListening) await this.#listen();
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
          id,
          title,
          rendersMarkup ? escapeMarkup(body) : body,
          onClick ? [bodyAction, name, ...keys] : keys,
          { 'desktop-entry': id },
          -1,
        ],
      });
      this.#shown.set(notification, options);
      return true;
    } catch {
      // No bus, or nobody on it who shows notifications.
      return false;
    }
  }

  async #listen(): Promise<void> {
    const { destination: sender, path, interface: interfaceName } = service;
    const signal = { sender, path, interfaceName };
    await this.#buses.listen(
      'session',
      { ...signal, member: 'ActionInvoked' },
      (notification, key) => {
        const options = this.#shown.get(notification);
        if (key === bodyAction) options?.onClick?.();
        else options?.onAction?.(String(key));
      },
    );
    await this.#buses.listen(
      'session',
      { ...signal, member: 'NotificationClosed' },
      (notification) => this.#shown.delete(notification),
    );
    this.#isListening = true;
  }
}
