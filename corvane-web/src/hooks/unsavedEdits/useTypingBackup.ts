import { waitUpTo } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useStableCallback } from '../useStableCallback.ts';

/** From here on, somebody who types has paused. */
const pauseMs = 500;
/** How long typing without a pause may go without a backup. */
const longestGapMs = 3000;
/** A full disk stays full for a while. */
const longestRetryDelayMs = 60_000;

/** Decides when to back up what is being typed, so that a key costs next to nothing. */
function createBackupTimer(backUp: () => Promise<boolean>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;
  /** 0 once nobody edits any more. */
  let lastEditAt = 0;
  /** The first edit that no backup has. */
  let firstEditAt: number | undefined;
  let retryDelayMs = 0;
  let retryAt = 0;

  function wait(): void {
    clearTimeout(timer);
    if (firstEditAt === undefined || isRunning) return;
    const dueAt = Math.min(lastEditAt + pauseMs, firstEditAt + longestGapMs);
    const delay = Math.max(dueAt, retryAt) - performance.now();
    timer = delay > 0 ? setTimeout(wait, delay) : undefined;
    if (delay <= 0) void run();
  }

  async function run(): Promise<void> {
    firstEditAt = undefined;
    isRunning = true;
    const backingUp = backUp().catch((cause) => {
      console.error('Failed to back up what is being typed.', cause);
      return false;
    });
    // An attached file may still be copied then, for which the next words don't wait.
    const isStored = await waitUpTo(longestGapMs, backingUp);
    isRunning = false;
    finish(isStored ?? true);
    if (isStored === undefined && !(await backingUp)) finish(false);
  }

  function finish(isStored: boolean): void {
    retryDelayMs = isStored ? 0 : Math.min(longestGapMs + 2 * retryDelayMs, longestRetryDelayMs);
    retryAt = performance.now() + retryDelayMs;
    if (!isStored && lastEditAt > 0) firstEditAt ??= lastEditAt;
    wait();
  }

  return {
    noteEdit(): void {
      lastEditAt = performance.now();
      firstEditAt ??= lastEditAt;
      if (timer === undefined) wait();
    },
    stop(): void {
      clearTimeout(timer);
      timer = undefined;
      firstEditAt = undefined;
      lastEditAt = 0;
    },
  };
}

/**
 * Returns a function to call with each edit. `backUp` then runs soon after the user has paused, and
 * every few seconds while they don't, so that little is lost whatever ends the application. It runs
 * again later if it resolves to false.
 */
export function useTypingBackup(backUp: () => Promise<boolean>): () => void {
  const backUpLatest = useStableCallback(backUp);
  const [timer] = useState(() => createBackupTimer(async () => backUpLatest()));
  useEffect(() => timer.stop, [timer]);
  return timer.noteEdit;
}
