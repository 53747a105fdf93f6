/*
 * Calls its subscribers when the calendar date of a time zone changes. One pending timer, aimed at
 * the next start of day, serves all callbacks, and runs only while somebody subscribes. Each check
 * compares the date with the last one seen, sets the next timer and then notifies.
 */
import { startTimer } from '../async/startTimer.ts';
import type { SafeTimeZoneInfo } from './safeTimeZoneInfo.ts';
import { dayjs } from './safeTz.ts';

export interface DayChangeTimer {
  /** Calls back when a new day begins; returns an unsubscribe function. */
  subscribe: (callback: () => void) => () => void;
  /** Looks at the clock right now, for example after the computer has slept. */
  checkDayChange: () => void;
  updateTimeZone: (timeZone: SafeTimeZoneInfo) => void;
  destroy: () => void;
}

/** Tells its subscribers when the calendar day changes in a time zone. */
export function createDayChangeTimer({
  initialTimeZone,
}: {
  initialTimeZone: SafeTimeZoneInfo;
}): DayChangeTimer {
  // Being a set, it calls a callback that subscribed twice only once.
  const callbacks = new Set<() => void>();
  let timeZone = initialTimeZone;
  let lastDay: string | undefined;
  let cancelTimer: (() => void) | undefined;

  function stop() {
    cancelTimer?.();
    cancelTimer = undefined;
    // Otherwise the next check would compare with a day from before the pause or from another
    // zone.
    lastDay = undefined;
  }

  function checkDayChange() {
    if (callbacks.size === 0) return;
    const now = dayjs.safeTz(undefined, timeZone);
    const day = now.format('YYYY-MM-DD');
    const hasChanged = lastDay !== undefined && lastDay !== day;
    const tomorrow = now.add(1, 'day').startOf('day');
    // A manual check can come while a timer is pending; two chains of timers would then run.
    cancelTimer?.();
    cancelTimer = startTimer(checkDayChange, tomorrow.diff(now));
    lastDay = day;
    if (!hasChanged) return;
    // The next timer is already set, so a callback that removes the last subscriber cancels it
    // too.
    for (const callback of callbacks) callback();
  }

  return {
    subscribe(callback) {
      callbacks.add(callback);
      if (!cancelTimer) checkDayChange();
      return () => {
        callbacks.delete(callback);
        if (callbacks.size === 0) stop();
      };
    },
    checkDayChange,
    updateTimeZone(next) {
      if (isSameTimeZone(next, timeZone)) return;
      timeZone = next;
      stop();
      checkDayChange();
    },
    destroy() {
      callbacks.clear();
      stop();
    },
  };
}

function isSameTimeZone(first: SafeTimeZoneInfo, second: SafeTimeZoneInfo): boolean {
  return (
    first.timeZone === second.timeZone &&
    first.utcOffsetMinutes === second.utcOffsetMinutes &&
    JSON.stringify(first.dstRule) === JSON.stringify(second.dstRule)
  );
}
