import { createClass } from '../class/createClass.ts';
import { eventTarget } from '../events/eventTarget.ts';
import { Timer } from '../timer/Timer.ts';
import type { Deferred, RejectReason } from './Deferred.ts';

const timerId = 'DEFERRED_MONITOR';
const tickMs = 500;
const defaultTimeoutMs = 30_000;

interface WatchedDeferred {
  deferred: Pick<Deferred<unknown>, 'cancel' | 'isFulfilled' | 'reject'>;
  startTime: number;
  timeout: number;
}

class Monitor extends createClass({ Implements: [eventTarget, Timer] }) {
  static override className = 'DeferredMonitor';

  declare private watched: WatchedDeferred[];

  override initialize(config: object): void {
    super.initialize(config);
    this.watched = [];
    this.on('RunTimer', (id) => {
      if (id === timerId) this.tick();
    });
  }

  /** Rejects the deferred with `TIMEOUT_REJECT` if it is still pending after the timeout. */
  pushDeferred(deferred: WatchedDeferred['deferred'], timeoutMs?: number): void {
    const entry = { deferred, startTime: Date.now(), timeout: timeoutMs || defaultTimeoutMs };
    this.watched = [...this.watched.filter((other) => other.deferred !== deferred), entry];
    this.createTimer(timerId, tickMs);
  }

  override dispose(): void {
    this.watched = [];
    super.dispose();
  }

  private tick(): void {
    if (this.watched.length === 0) {
      this.clearTimer(timerId);
      return;
    }
    const now = Date.now();
    const { expired = [], remaining = [] } = Object.groupBy(
      this.watched.filter(({ deferred }) => !deferred.isFulfilled()),
      ({ startTime, timeout }) => (now - startTime > timeout ? 'expired' : 'remaining'),
    );
    this.watched = remaining;
    for (const { deferred } of expired.reverse()) {
      const reason: RejectReason = { reason: 'TIMEOUT_REJECT' };
      deferred.cancel(reason);
      // A shared deferred can't be cancelled, but a request that hangs has to end for everyone.
      deferred.reject(reason);
    }
  }
}

/** Ends deferreds that take too long, with one timer for all of them. */
export const DeferredMonitor = new Monitor();

// The hosting page can watch its own deferreds, too.
Object.assign(globalThis, { DeferredMonitor });
