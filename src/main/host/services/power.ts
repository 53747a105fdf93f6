import type { HostPower, Unsubscribe } from '../hostTypes.ts';
import type { MessageBuses } from './messageBus.ts';

/** Tells when the machine goes to sleep and wakes up, where the system's login service runs. */
export class Power implements HostPower {
  readonly #buses: MessageBuses;
  readonly #listeners = { resume: new Set<() => void>(), suspend: new Set<() => void>() };
  #isListening = false;

  constructor(buses: MessageBuses) {
    this.#buses = buses;
  }

  onResume(listener: () => void): Unsubscribe {
    return this.#add('resume', listener);
  }

  onSuspend(listener: () => void): Unsubscribe {
    return this.#add('suspend', listener);
  }

  #add(event: 'resume' | 'suspend', listener: () => void): Unsubscribe {
    this.#listeners[event].add(listener);
    if (!this.#isListening) this.#listen();
    return () => this.#listeners[event].delete(listener);
  }

  #listen(): void {
    this.#isListening = true;
    const signal = {
      sender: 'org.freedesktop.login1',
      path: '/org/freedesktop/login1',
      interfaceName: 'org.freedesktop.login1.Manager',
      member: 'PrepareForSleep',
    };
    this.#buses
      .listen('system', signal, (isGoingToSleep) => {
        const listeners = this.#listeners[isGoingToSleep ? 'suspend' : 'resume'];
        for (const listener of [...listeners]) listener();
      })
      // Without a system bus nobody knows of the machine's sleep.
      .catch(() => undefined);
  }
}
