import type { AccountEvents } from './accountEvents.ts';
import type { CalendarEvents } from './calendarEvents.ts';
import type { DriveEvents } from './driveEvents.ts';
import type { MailEvents } from './mailEvents.ts';
import type { PeopleEvents } from './peopleEvents.ts';
import type { SettingsEvents } from './settingsEvents.ts';

/** The payload of each event, by event name. */
export interface GlobalEvents
  extends MailEvents,
    AccountEvents,
    CalendarEvents,
    DriveEvents,
    PeopleEvents,
    SettingsEvents {}

/** An event as data, for code that passes events on. */
export type GlobalEvent<Names extends keyof GlobalEvents = keyof GlobalEvents> = {
  [Name in Names]: { eventName: Name; payload: GlobalEvents[Name] };
}[Names];
