/*
 * Times the conversion of 2,000 made-up events for five different years, and reports the median
 * beside the first run. The events are built before the clock starts, so their creation doesn't
 * count.
 */
import { convertRpcEventToCalendarEvent } from 'corvane-core-sdk';
import type { RpcCalendarEvent } from 'corvane-request-routes';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

const zones = ['Europe/Berlin', 'Africa/Cairo', 'Australia/Sydney', 'America/New_York'];

/** A March, so that the clocks change within it. */
function createMonth(y: number): RpcCalendarEvent[] {
  return Array.from({ length: 2000 }, (_, index) => {
    const allDay = index % 10 === 0;
    // Days run from 1 to 30 and hours from 0 to 22, so an end one hour or one day later is still a
    // valid March date. Index 25 gives day 26, from 2 to 3 o'clock.
    const start = { y, m: 3, d: 1 + (index % 30), hr: allDay ? 0 : index % 23, min: 0, sec: 0 };
    const end = allDay ? { ...start, d: start.d + 1 } : { ...start, hr: start.hr + 1 };
    // The zones rotate, so neighbouring events differ in theirs.
    const timeZone = { id: zones[index % zones.length] ?? 'UTC', offset: 0 };
    return {
      id: `${index}`,
      primaryId: `${index}`,
      folderId: '1',
      subject: `Event ${index}`,
      status: 'CONFIRMED',
      method: 'REQUEST',
      alarmList: [{ duration: -900_000 }],
      time: { start, end, allDay, timeZone },
    };
  });
}

export function measureCalendarMonth(): Figure[] {
  // Each run takes another year, so that none profits from the offsets that an earlier one cached.
  const times = [2030, 2031, 2032, 2033, 2034].map((year) => {
    const events = createMonth(year);
    const startedAt = performance.now();
    events.map(convertRpcEventToCalendarEvent);
    return performance.now() - startedAt;
  });
  return [
    duration('convert a month of 2,000 events', median(times), 50),
    { figure: 'the same, first in the process', value: `${times[0]?.toFixed(0)} ms` },
  ];
}
