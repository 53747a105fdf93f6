import { useMemo } from 'react';
import { subscribeToDayChange } from '#web/service/timeZone/subscribeToDayChange.ts';
import { useTimeZone } from './useTimeZone.ts';

/** `onDayChange` calls back at each midnight of the user's zone; it returns an unsubscribe function. */
export function useDayChange() {
  const timeZone = useTimeZone();
  return useMemo(
    () => ({ onDayChange: (callback: () => void) => subscribeToDayChange(timeZone, callback) }),
    [timeZone],
  );
}
