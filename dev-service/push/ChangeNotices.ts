import type { Change } from '../mailbox/ChangeLog.ts';

/** Something that clients of an account want to hear of at once. */
export type Notice = Change | { kind: 'event'; name: string } | { kind: 'disconnect' };

type Listener = (notice: Notice) => void;

/** Brings what happens in the mailboxes to the push connections. */
export class ChangeNotices {
  private readonly listeners = new Map<string, Set<Listener>>();

  /** Hears of an account's notices until the returned function is called. */
  subscribe(email: string, listener: Listener): () => void {
    const listeners = this.listeners.get(email) ?? new Set();
    this.listeners.set(email, listeners.add(listener));
    return () => listeners.delete(listener);
  }

  announce(email: string, notice: Notice): void {
    for (const listener of this.listeners.get(email) ?? []) listener(notice);
  }
}
