import type { Change } from '../mailbox/ChangeLog.ts';

/** A change that is pushed to an account's clients at once. */
export type Notice = Change | { kind: 'event'; name: string } | { kind: 'disconnect' };

type Listener = (notice: Notice) => void;

/** Brings what happens in the mailboxes to the push connections. */
export class ChangeNotices {
  readonly #listeners = new Map<string, Set<Listener>>();

  /** Subscribes to an account's notices. Returns an unsubscribe function. */
  subscribe(email: string, listener: Listener): () => void {
    const listeners = this.#listeners.get(email) ?? new Set();
    this.#listeners.set(email, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  announce(email: string, notice: Notice): void {
    for (const listener of this.#listeners.get(email) ?? []) listener(notice);
  }
}
