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
  #rendersMarkup: Promise<boolean> | undefined;

  constructor(buses: MessageBuses, application: { id: string; name: string }) {
    this.#buses = buses;
    this.#application = application;
  }

  /** Shows a notification; false where the desktop has none. */
  async show(options: HostNotificationOptions): Promise<boolean> {
    try {
      this.#rendersMarkup ??= this.#prepare();
      const { title, body, actions = [], onClick } = options;
      const { id, name } = this.#application;
      const keys = actions.flatMap((action) => [action.id, action.label]);
      const notification = await this.#buses.call('session', {
        ...service,
        member: 'Notify',
        signature: 'susssasa{sv}i',
        body: [
          name,
          0,
          id,
          title,
          (await this.#rendersMarkup) ? escapeMarkup(body) : body,
          onClick ? [bodyAction, name, ...keys] : keys,
          { 'desktop-entry': id },
          -1,
        ],
      });
      this.#shown.set(notification, options);
      return true;
    } catch {
      this.#rendersMarkup = undefined;
      return false;
    }
  }

  async #prepare(): Promise<boolean> {
    const signal = { sender: service.destination, path: service.path };
    const interfaceName = service.interface;
    const [capabilities] = await Promise.all([
      this.#buses.call('session', { ...service, member: 'GetCapabilities' }),
      this.#buses.listen(
        'session',
        { ...signal, interfaceName, member: 'ActionInvoked' },
        (notification, key) => {
          const options = this.#shown.get(notification);
          if (key === bodyAction) options?.onClick?.();
          else options?.onAction?.(String(key));
        },
      ),
      this.#buses.listen(
        'session',
        { ...signal, interfaceName, member: 'NotificationClosed' },
        (notification) => this.#shown.delete(notification),
      ),
    ]);
    return Array.isArray(capabilities) && capabilities.includes('body-markup');
  }
}

function escapeMarkup(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}
