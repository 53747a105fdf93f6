import { startTimer } from './startTimer.ts';

export interface CountDown {
  /** Replaces a pending count-down. */
  start(delayMs: number, callback: () => void): void;
  stop(): void;
}

/** A restartable one-shot timer. */
export function createCountDown(): CountDown {
  let cancel: (() => void) | undefined;
  return {
    start(delayMs, callback) {
      cancel?.();
      cancel = startTimer(callback, delayMs);
    },
    stop: () => cancel?.(),
  };
}
