import { useEffect, useEffectEvent, useState } from 'react';
import * as dates from './dates.ts';

/** Polling also notices a computer that has slept or a clock that was set. */
const pollIntervalMs = 15_000;

/** The current time. Re-renders when the minute or the day changes. */
export function useNow(unit: 'minute' | 'day', getNow = () => new Date()): Date {
  const [now, setNow] = useState(getNow);
  const check = useEffectEvent(() => {
    const next = getNow();
    if (!dates.eq(now, next, unit)) setNow(next);
  });
  useEffect(() => {
    check();
    const timer = setInterval(check, pollIntervalMs);
    return () => clearInterval(timer);
  }, []);
  return now;
}
