/*
 * Plays the host with two calendars and events computed from the date alone. Nothing is stored:
 * the write operations log their input and most answer with an event, but the next list is
 * computed afresh. The helpers that build calendars and events are exported too, so that other
 * code can make matching data.
 */
import { dates } from 'pall-calendar';
import { OWN_CALENDAR_NAV_ID } from '../core/getSelectingColor.ts';
import { createEventInstance } from '../model/createEventInstance.ts';
import { CalendarNavType, EventResponseStatus } from '../model/enums.ts';
import type { EventInstance, InjectApi, NavModel } from '../model/types.ts';

/**
 * Also the folder id of the own calendar, which is how `sampleCalendar` tells it from shared ones.
 */
const userId = '123';

function sampleCalendar(navId: string, folderId: string, name: string, color: string): NavModel {
  const isOwn = folderId === userId;
  // Used twice, so that the entry and its nested model agree.
  const flags = { name, color, checked: true, canShare: isOwn };
  return {
    ...flags,
    type: CalendarNavType.NORMAL,
    navId,
    navListId: isOwn ? 'own' : 'shared',
    navListName: isOwn ? 'My calendars' : 'Shared with me',
    navListSort: isOwn ? 0 : 1,
    model: { ...flags, folderId, ownerId: folderId },
  };
}

export const ownCalendar = sampleCalendar(OWN_CALENDAR_NAV_ID, userId, 'Calendar', '4361D8');
export const teamCalendar = sampleCalendar('pallwick_team', 'team', 'Harbour crew', 'E08A1E');

const subjects = [
  ['Stand-up', 15],
  ['Berth planning for the north pier with the pilots and the harbour master', 90, 'Room 4.02'],
  ['Supplier call', 30],
  ['Quarterly budget review', 120, 'Boardroom'],
  ['Lunch with Ingrid', 60, 'Canteen'],
  ['Crane inspection', 180, 'Pier 7'],
  ['One-to-one', 45],
] as const;

/**
 * The given fields come last and so override the own calendar and sender.
 */
export function sampleEvent(fields: Parameters<typeof createEventInstance>[0]): EventInstance {
  return createEventInstance({ navId: ownCalendar.navId, senderId: userId, ...fields });
}

/** `perDay` events for each day of the range; a day always gets the same ones. */
export function createSampleEvents(range: { start: number; end: number }, perDay: number) {
  return dates.range(new Date(range.start), new Date(range.end)).flatMap((day) =>
    Array.from({ length: perDay }, (_, index) => {
      // Steps of 5 through 7 subjects give up to seven events of a day different subjects. Day
      // number 0 and index 2 make seed 10: subject 3, the budget review of 120 minutes, and the
      // team calendar, as 10 % 3 is 1.
      const seed = dates.dayNumber(day) * 3 + index * 5;
      const [title, minutes, location] = subjects[seed % subjects.length] ?? subjects[0];
      // Half-hour steps from 08:00 to 17:00 at the latest. Seed 10 gives 70 % 19 = 13 steps, so
      // 14:30.
      const start = dates.atMinutes(day, 8 * 60 + ((seed * 7) % 19) * 30);
      return sampleEvent({
        id: `${dates.dayNumber(day)}-${index}`,
        navId: (seed % 3 === 1 ? teamCalendar : ownCalendar).navId,
        title,
        location,
        start,
        end: dates.add(start, minutes, 'minutes'),
      });
    }),
  );
}

/** A host with canned data, for running the viewer without an application. */
export function mockInjectApiFactory(): InjectApi {
  // The event starts now and lasts an hour, unless the fields carry their own times, as they do
  // for `create`.
  function logged(operation: string, input: unknown, fields: Partial<EventInstance> = {}) {
    console.log(operation, input);
    const start = new Date();
    const end = dates.add(start, 1, 'hour');
    return sampleEvent({ id: 'sample', title: 'Sample event', start, end, ...fields });
  }
  return {
    users: { getMyOpenId: async () => userId },
    calendars: {
      list: {
        // Empty, because `users` already returns the own calendar.
        me: async () => [],
        // Setting the global `test` to the string "1" leaves only the own calendar.
        users: async () =>
          Reflect.get(globalThis, 'test') === '1' ? [ownCalendar] : [ownCalendar, teamCalendar],
        update: async (navId, navModel) => console.log('update', navId, navModel),
      },
    },
    events: {
      // Uses only the start and end; the calendar id makes no difference.
      list: async (range) => createSampleEvents(range, 6),
      // The status follows the spread, so it replaces any status in the input.
      create: async (event) =>
        logged('create', event, { ...event, selfStatus: EventResponseStatus.NotResponded }),
      responseEvent: async (response) =>
        logged('responseEvent', response, { selfStatus: response.status }),
      deleteEvent: async (target) => logged('deleteEvent', target),
    },
  };
}
