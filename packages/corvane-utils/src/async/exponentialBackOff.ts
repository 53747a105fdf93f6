const jitterAtCapMs = 1000;

/** Randomised delays that double with each retry, up to a cap. */
export class ExponentialBackOff {
  readonly #baseTimeFactor: number;
  readonly #maxIntervalTime: number;
  #retryTimes = 0;

  constructor(options: { baseTimeFactor: number; maxIntervalTime: number }) {
    this.#baseTimeFactor = options.baseTimeFactor;
    this.#maxIntervalTime = options.maxIntervalTime;
  }

  /** Counts one retry and returns its delay in milliseconds. */
  nextDelay(): number {
    const lower = Math.min(this.#baseTimeFactor * 2 ** this.#retryTimes, this.#maxIntervalTime);
    const upper = Math.min(lower * 2, this.#maxIntervalTime);
    this.#retryTimes += 1;
    return lower + Math.floor(Math.random() * (upper - lower || jitterAtCapMs));
  }

  /** Waits for the next delay. Aborting `signal` resolves early. */
  waitBackOff(signal?: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      if (signal?.aborted) return resolve();
      const finish = () => {
        clearTimeout(timer);
        signal?.removeEventListener('abort', finish);
        resolve();
      };
      const timer = setTimeout(finish, this.nextDelay());
      signal?.addEventListener('abort', finish);
    });
  }

  reset(): void {
    this.#retryTimes = 0;
  }
}
