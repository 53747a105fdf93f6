/*
 * Follows the state of NetworkManager on the system bus and reduces it to online or offline. The
 * first `isOnline` or `onChange` starts the subscription; signals and the first query both end in
 * `#setState`, which tells the listeners.
 */
import type { HostNetwork, Unsubscribe } from '../hostTypes.ts';
import type { MessageBuses } from './messageBus.ts';

const service = {
  destination: 'org.freedesktop.NetworkManager',
  path: '/org/freedesktop/NetworkManager',
};
const interfaceName = 'org.freedesktop.NetworkManager';

/** From this state on, the machine reaches more than itself. */
const connectedLocally = 50;

/** Whether the machine has a network, as its network manager sees it; without one, it counts as online. */
export class Network implements HostNetwork {
  readonly #buses: MessageBuses;
  readonly #listeners = new Set<(online: boolean) => void>();
  /**
   * Set once and kept even after a failure, whose error is swallowed, so there is a single
   * subscription and no second attempt.
   */
  #following: Promise<void> | undefined;
  #isOnline = true;

  constructor(buses: MessageBuses) {
    this.#buses = buses;
  }

  /**
   * Answers at once from what is known so far, so the first call returns the initial `true`,
   * before the bus can reply.
   */
  isOnline(): boolean {
    this.#beginToFollow();
    return this.#isOnline;
  }

  onChange(listener: (online: boolean) => void): Unsubscribe {
    this.#listeners.add(listener);
    this.#beginToFollow();
    return () => this.#listeners.delete(listener);
  }

  #beginToFollow(): void {
    // Other network managers tell nothing.
    this.#following ??= this.#follow().catch(() => undefined);
  }

  async #follow(): Promise<void> {
    const signal = { sender: service.destination, path: service.path, interfaceName };
    // Subscribes before it queries, or a change between the two would be lost.
    await this.#buses.listen('system', { ...signal, member: 'StateChanged' }, (state) =>
      this.#setState(Number(state)),
    );
    const state = await this.#buses.call('system', {
      ...service,
      interface: 'org.freedesktop.DBus.Properties',
      member: 'Get',
      signature: 'ss',
      body: [interfaceName, 'State'],
    });
    this.#setState(Number(state));
  }

  #setState(state: number): void {
    const isOnline = state >= connectedLocally;
    // Listeners hear only of a switch: a signal from 60 to 70 stays silent, one from 70 to 20
    // reports `false`.
    if (isOnline === this.#isOnline) return;
    this.#isOnline = isOnline;
    // A copy, so a listener that is added during the round isn't called in it.
    for (const listener of [...this.#listeners]) listener(isOnline);
  }
}
