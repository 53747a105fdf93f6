import type { BasicError } from 'corvane-err-utils';
import { createReadBackOff, startTimer } from 'corvane-utils';

type Retry = (isSilence: boolean) => void;

/** Of the models whose latest load failed, but may succeed later. */
const failed = new Map<LoadRetries, Retry>();

/** Loads a model again that lacks something: after growing pauses, and at once when the connection returns. */
export class LoadRetries {
  readonly #backOff = createReadBackOff();
  #cancelNextLoad: (() => void) | undefined;
  #isDisposed = false;

  /** For a load that starts. If the connection returns before its response, it is repeated all the same. */
  start(): void {
    this.#cancelNextLoad?.();
  }

  /**
   * For a load that ends. After one that somebody was waiting for, the pauses begin anew. `reloadDelayMs` is for a
   * load that lacks nothing. A load that outlasts its model isn't repeated.
   */
  end(
    retry: Retry,
    options: { isMissing: boolean; wasAwaited: boolean; reloadDelayMs?: number },
  ): void {
    if (this.#isDisposed) return;
    const { isMissing, wasAwaited, reloadDelayMs } = options;
    this.#cancelNextLoad?.();
    failed.delete(this);
    if (!isMissing || wasAwaited) this.resetPauses();
    if (isMissing) failed.set(this, retry);
    const delayMs = isMissing ? this.#backOff.nextDelay() : reloadDelayMs;
    // Forms disappear while their data loads visibly, and the user may be typing in one. An error stays
    // until this succeeds: the focus may be on its button.
    if (delayMs) this.#cancelNextLoad = startTimer(() => retry(true), delayMs);
  }

  resetPauses(): void {
    this.#backOff.reset();
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#cancelNextLoad?.();
    failed.delete(this);
  }
}

/**
 * Loads again what could not be loaded while the service was out of reach. To be called when an
 * account's connection returns; what belongs to an account that is still offline fails once more.
 */
export function retryFailedLoads(): void {
  const due = [...failed.values()];
  failed.clear();
  for (const retry of due) retry(false);
}

/**
 * Whether a load has failed like the one before it. What is shown then stays as it is: screen readers would
 * read it again with each new trace ID.
 */
export const isSameFailure = (shown: BasicError | undefined, next: BasicError | undefined) =>
  shown !== undefined && shown.code === next?.code && shown.message === next.message;
