import type { HostPower, Unsubscribe } from '../hostTypes.ts';
import type { MessageBuses } from './messageBus.ts';

const clockCheckMs = 5000;
/** The clock has gone on for so much longer than the timer: the machine was asleep. */
const shortestSleepMs = 15_000;

/**
 * Tells when the machine goes to sleep, where the system's login service runs, and when it wakes up.
 */
export class Power implements HostPower {
  readonly #buses: MessageBuses;
  readonly #listeners = { resume: new Set<() => void>(), suspend: new Set<() => void>() };
  #isListening = false;
  #lastClockCheck = 0;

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
        this.#lastClockCheck = Date.now();
        this.#emit(isGoingToSleep ? 'suspend' : 'resume');
      })
      // Without a system bus, only the clock tells of the machine's sleep.
      .catch(() => undefined);
    this.#lastClockCheck = Date.now();
    setInterval(() => this.#checkClock(), clockCheckMs).unref();
  }

  #checkClock(): void {
    const now = Date.now();
    const hasSlept = now - this.#lastClockCheck > clockCheckMs + shortestSleepMs;
    this.#lastClockCheck = now;
    if (hasSlept) this.#emit('resume');
  }

  #emit(event: 'resume' | 'suspend'): void {
    for (const listener of [...this.#listeners[event]]) listener();
  }
}
