import type { CalendarSDK, ComposeEventData, ComposeEventOptions } from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import { unwrap } from '../common/unwrap.ts';
import { whenLoaded } from '../common/whenLoaded.ts';

/** The instant at which a zone's clocks show a time such as "2031-03-03 09:00". */
export function zonedTime(time: string, timeZone = 'Europe/Berlin'): number {
  return dayjs.safeTz(time, { timeZone, utcOffsetMinutes: 0 }).valueOf();
}

/** An initialised event composer of a user in the given zone. */
export async function openEventComposer(
  calendarSDK: CalendarSDK,
  options: ComposeEventOptions = {},
  timeZone = 'Europe/Berlin',
) {
  // The default body needs a browser for its signature.
  const initialValue = { body: '', ...options.initialValue };
  const composer = calendarSDK.getComposeEventRM({ ...options, initialValue });
  unwrap(await composer.init({ timeZone: { timeZone, utcOffsetMinutes: 0 } }));
  return composer;
}

/** Saves a new event, by default on 3 March 2031 from 09:00 to 10:00, and returns its id. */
export async function createTestEvent(
  calendarSDK: CalendarSDK,
  event: Partial<ComposeEventData>,
  timeZone?: string,
): Promise<string> {
  const initialValue = {
    startTimestamp: zonedTime('2031-03-03 09:00', timeZone),
    endTimestamp: zonedTime('2031-03-03 10:00', timeZone),
    ...event,
  };
  const composer = await openEventComposer(calendarSDK, { initialValue }, timeZone);
  unwrap(await composer.send());
  return composer.composeId;
}

/** Opens an event list on a range, as a view would. */
export async function openEventList(calendarSDK: CalendarSDK, from: string, to: string) {
  await whenLoaded(calendarSDK.getCalendarFolderRM());
  const list = calendarSDK.getCalendarEventListRM();
  await list.setEventListRange(zonedTime(from), zonedTime(to));
  return {
    list,
    /** The events with a subject, once the current load has ended. */
    async titled(subject: string) {
      list.onUpdate(() => undefined);
      const { calendarEvents } = await whenLoaded(list);
      return calendarEvents.map(({ detail }) => detail).filter((each) => each.subject === subject);
    },
  };
}
