import { createDayChangeTimer, type DayChangeTimer, type SafeTimeZoneInfo } from 'corvane-utils';

const timers = new Map<string, DayChangeTimer>();
const recheckIntervalMs = 60_000;

/** Calls back at each midnight of a zone. All subscribers of a zone share one timer. */
export function subscribeToDayChange(zone: SafeTimeZoneInfo, callback: () => void): () => void {
  const key = `${zone.timeZone} ${zone.utcOffsetMinutes}`;
  let timer = timers.get(key);
  if (!timer) {
    timer = createDayChangeTimer({ initialTimeZone: zone });
    timers.set(key, timer);
    // Without subscribers it would stop, and start again for each list that replaces another.
    timer.subscribe(() => undefined);
    // Timers stand still while the computer sleeps, so the one for midnight can be hours late. A
    // window that had the focus before gets no event when the computer wakes.
    setInterval(timer.checkDayChange, recheckIntervalMs);
    window.addEventListener('focus', timer.checkDayChange);
  }
  return timer.subscribe(callback);
}
