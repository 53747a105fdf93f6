import { useEffect, useState } from 'react';
import { useStableCallback } from '../useStableCallback.ts';

/** From here on, somebody who types has paused. */
const pauseMs = 500;
/** How long typing without a pause may go without a backup. */
const longestGapMs = 3000;

/** Decides when to back up what is being typed, so that a key costs next to nothing. */
function createBackupTimer(backUp: () => Promise<unknown>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;
  let lastEditAt = 0;
  /** The first edit that no backup has. */
  let firstEditAt: number | undefined;

  function wait(): void {
    if (firstEditAt === undefined || isRunning) return;
    const dueAt = Math.min(lastEditAt + pauseMs, firstEditAt + longestGapMs);
    const delay = dueAt - performance.now();
    timer = delay > 0 ? setTimeout(wait, delay) : undefined;
    if (delay <= 0) void run();
  }

  async function run(): Promise<void> {
    firstEditAt = undefined;
    isRunning = true;
    try {
      await backUp();
    } finally {
      isRunning = false;
      wait();
    }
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
    },
  };
}

/**
 * Returns a function to call with each edit. `backUp` then runs soon after the user has paused, and
 * every few seconds while they don't, so that little is lost whatever ends the application.
 */
export function useTypingBackup(backUp: () => Promise<unknown>): () => void {
  const backUpLatest = useStableCallback(backUp);
  const [timer] = useState(() => createBackupTimer(async () => backUpLatest()));
  useEffect(() => timer.stop, [timer]);
  return timer.noteEdit;
}
