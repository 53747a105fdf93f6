/*
 * Fills the calendars with events whose times are counted from the current week, so that the
 * sample looks current whenever it is created. A clock turns weeks, days and hours into event
 * times, and an inner function turns a short description into an event, records the replies,
 * applies a last adjustment and publishes it. Clara's folders, and the one that Jonas shares with
 * her, are saved before the first event is published. Events that need an adjustment, an
 * attachment or an online meeting are added one by one, the others from a list.
 */
import { onlineMeetingMetaKey } from 'corvane-interface';
import type { RpcEventTime, RpcRecurrenceRule } from 'corvane-request-routes';
import type { Person } from 'corvane-spec';
import { createFolder } from '../calendar/CalendarStore.ts';
import { instanceOf, toRecurrenceId } from '../calendar/occurrences.ts';
import { createOnlineMeeting } from '../calendar/onlineMeetings.ts';
import {
  type Attendee,
  createEvent,
  type EventContent,
  type StoredEvent,
} from '../calendar/StoredEvent.ts';
import { changeInstance, publishEvent } from '../calendar/scheduling.ts';
import { dayMs, fromInstant, fromWallMs, localZone, toWallMs } from '../calendar/wallClock.ts';
import { meetingRooms, staff } from '../directory/directory.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { quayPlanning } from './mails/invitation.ts';
import { clara, colleagues, greta, haruka, jonas, liWei, mei } from './people.ts';
import type { SampleIds } from './SampleMail.ts';

const hourMs = 60 * 60_000;
const quarterHourMs = hourMs / 4;
/**
 * Days count from Monday as 0 here, while the recurrence rules count from Sunday as 0.
 */
const [Mon, Tue, Wed, Thu, Fri, Sat] = [0, 1, 2, 3, 4, 5];

/**
 * What isn't part of an event's content (by, with, room, folderId, reminder, reply) is taken out
 * before the rest is handed to createEvent.
 */
interface SampleEvent extends Partial<EventContent> {
  time: RpcEventTime;
  by?: Person;
  with?: readonly Person[];
  room?: number;
  folderId?: string;
  reminder?: number | null;
  /** Clara's response to someone else's meeting. The others accept. */
  reply?: 'ACCEPTED' | 'TENTATIVE' | 'DECLINED' | 'NEEDS-ACTION';
}

const toAttendee = ({ email, name }: Person): Attendee => ({ email, displayName: name });

/**
 * Shifts the weekdays to the rule's count: Monday, 0, becomes 1, and a Sunday, 6, would become (6
 * + 1) % 7 = 0. Five weekdays are shown to the user as a daily repetition, although the rule
 * itself stays weekly.
 */
const weekly = (weekdays: number[], interval = 1): RpcRecurrenceRule => ({
  freq: 'WEEKLY',
  userFreq: weekdays.length === 5 ? 'DAILY' : 'WEEKLY',
  interval,
  weekStart: 1,
  byWeekdayList: weekdays.map((day) => ({ weekday: (day + 1) % 7 })),
});

/** Builds times from a week (0 is this one), a day of it, and hours of that day. */
function createClock() {
  const timeZone = localZone();
  const today = toWallMs({ ...fromInstant(Date.now(), timeZone), hr: 0, min: 0, sec: 0 });
  // Goes back to the Monday of this week. On a Wednesday getUTCDay gives 3, and (3 + 6) % 7 = 2
  // days are taken off; on a Sunday it gives 0, and 6 days are. The UTC day is the right one
  // because wall-clock milliseconds read as if they were UTC.
  const monday = today - ((new Date(today).getUTCDay() + 6) % 7) * dayMs;
  // Hours may be fractions or run past midnight: 8.5 is 08:30, and 22 to 28 ends at 04:00 the next
  // day. Without a rule, the recurrence fields are left out altogether.
  const at = (week: number, day: number, from: number, to: number, rule?: RpcRecurrenceRule) => {
    const midnight = monday + (week * 7 + day) * dayMs;
    const [start, end] = [fromWallMs(midnight + from * hourMs), fromWallMs(midnight + to * hourMs)];
    const recurrence = rule && { recurrence: true, recurrenceRule: rule };
    return { start, end, allDay: false, timeZone, ...recurrence };
  };
  // The end is the midnight after the last day, so three days from Wednesday end on Saturday at
  // 00:00.
  const days = (week: number, day: number, count: number, rule?: RpcRecurrenceRule) => ({
    ...at(week, day, 0, count * 24, rule),
    allDay: true,
  });
  // Counts quarter hours from the next full one. At 10:07, one quarter gives 10:15 plus 15
  // minutes, so the event lasts from 10:30 to 11:30. It works on instants, not on wall-clock
  // values, and may therefore run into the next day.
  const soon = (quarters: number) => {
    const start = (Math.ceil(Date.now() / quarterHourMs) + quarters) * quarterHourMs;
    const span = {
      start: fromInstant(start, timeZone),
      end: fromInstant(start + hourMs, timeZone),
    };
    return { ...span, allDay: false, timeZone };
  };
  return { at, days, soon };
}

/** Calendars around today's date for the sample accounts, the rooms and the rest of the staff. */
export function addSampleCalendars(context: ServiceContext, mailbox: Mailbox, ids: SampleIds) {
  const { calendars } = context;
  const { at, days, soon } = createClock();
  // The staff without a sample account, told apart by email address.
  const others = staff.filter(({ email }) => !colleagues.some((each) => each.email === email));

  function add(uid: string, sample: SampleEvent, adjust?: (event: StoredEvent) => void): void {
    // The default reminder replaces only a missing value. A null stays null, which is how an event
    // goes without one.
    const { by = clara, with: people = [], folderId = '1', reminder = 15, ...rest } = sample;
    const { room, reply = 'ACCEPTED', ...content } = rest;
    // The slice yields one room, or none if the index is past the end of the list.
    const rooms = room === undefined ? [] : meetingRooms.slice(room, room + 1);
    // With people or a room the event is a request, otherwise it is merely published. The content
    // is spread last, so a location of its own wins over the room's name.
    const event = createEvent(
      { owner: by.email, uid, folderId },
      {
        method: people.length + rooms.length > 0 ? 'REQUEST' : 'PUBLISH',
        organizer: toAttendee(by),
        required: people.map(toAttendee),
        meetingRoom: rooms.map(toAttendee),
        location: rooms[0]?.name ?? '',
        ...content,
      },
      reminder,
    );
    // The reply of a sample applies to Clara alone and has no effect where she isn't among the
    // invited. Rooms get no entry here.
    const replies = people.map(({ email }) => [email, email === clara.email ? reply : 'ACCEPTED']);
    event.replies[''] = Object.fromEntries(replies);
    // Runs before the event is published, so that tags and changed occurrences are already part of
    // it.
    adjust?.(event);
    publishEvent(context, event);
  }

  const owner = clara.email;
  // The last two folders, which start unselected, hold no calendar of their own but point to
  // folder 1 of Jonas and Mei through their source.
  for (const folder of [
    { owner, id: '1', name: 'Calendar', color: '#0089ff', grants: { [jonas.email]: '1' as const } },
    { owner, id: 'vessels', name: 'Vessel calls', color: '#00b042' },
    { owner, id: 'personal', name: 'Personal', color: '#9b59d0' },
    { owner: jonas.email, id: '1', name: 'Calendar', grants: { [owner]: '1' as const } },
    ...[jonas, mei].map(({ email, name }) => ({
      owner,
      name,
      id: name.toLowerCase().replace(' ', '-'),
      selected: false,
      color: email === jonas.email ? '#ff9200' : '#e5539a',
      source: { owner: email, id: '1' },
    })),
  ]) {
    calendars.saveFolder(createFolder(folder));
  }

  // Returns an adjustment for the function above, which adds the tag to the organizer's own copy.
  const tagged = (tagId: string) => (event: StoredEvent) => event.own.tagIds.push(tagId);
  const team = [jonas, ...others.slice(0, 3)];
  add(
    'stand-up',
    {
      subject: 'Operations stand-up',
      with: team,
      location: 'Control room',
      reminder: 5,
      time: at(-8, Mon, 8.5, 8.75, weekly([Mon, Tue, Wed, Thu, Fri])),
    },
    (event) => {
      // Finds the occurrence of next week by its regular start, 08:30 on the given day. The end
      // passed to the clock doesn't matter, as only the start is read.
      const occurrence = (day: number) =>
        instanceOf(event, toRecurrenceId(toWallMs(at(1, day, 8.5, 9).start)));
      // Only these two occurrences differ from the series: Wednesday's starts an hour earlier, and
      // Friday's is cancelled.
      changeInstance(occurrence(Wed), { time: at(1, Wed, 7.5, 7.75) });
      changeInstance(occurrence(Fri), { status: 'CANCELLED' });
    },
  );
  add('berth-planning', {
    subject: 'Berth planning for next week',
    location: 'Harbour office, room 2',
    time: soon(1),
    reminder: 30,
  });
  add(
    'crane-inspection',
    { subject: 'Crane 7 inspection', location: 'Quay 4', time: soon(12), reminder: 30 },
    tagged(ids.safety),
  );
  // Uid and content come from the invitation's own source instead of being repeated here. Clara's
  // reply stays open, so there is something left to answer.
  add(quayPlanning().uid, {
    ...quayPlanning().content,
    by: jonas,
    with: [clara, mei],
    reply: 'NEEDS-ACTION',
  });

  // The meeting is created first because the event needs all three results: the link as its
  // location, the HTML inside its body, and the metadata as JSON in its extension fields.
  const { meta, joinUrl, bodyHtml } = createOnlineMeeting(mailbox, {
    requestId: 'sample',
    provider: 'PALLWICK',
    subject: 'Crane delivery',
  });
  add(
    'crane-delivery',
    {
      subject: 'Crane delivery: call with Halvorsen',
      with: [greta, jonas],
      location: joinUrl,
      time: at(1, Tue, 15.5, 16.5),
      body: `<p>Delivery window, pilotage, and who signs for the boom.</p><div data-corvane-online-meeting="true" _keep="1">${bodyHtml}</div>`,
      newExtend: { [onlineMeetingMetaKey]: JSON.stringify(meta) },
    },
    tagged(ids.customer),
  );
  // The bytes must be stored before the event is built, since the attachment names them by the
  // file id.
  const agenda = Buffer.from('1. Near misses\n2. Lashing training\n3. Winter gritting plan\n');
  const fileId = mailbox.files.add(agenda);
  add(
    'safety-committee',
    {
      subject: 'Safety committee',
      with: others.slice(3, 7),
      room: 0,
      time: at(0, Thu, 10, 11.5),
      body: '<p>The agenda is attached. Please bring the open items from your area.</p>',
      attachments: [{ id: `f${fileId}`, name: 'Agenda.txt', size: agenda.length, fileId }],
    },
    tagged(ids.safety),
  );

  // The last of a month's weekdays: position -1 among Monday to Friday. If the 31st is a Sunday,
  // that is Friday the 29th. The event that uses it replaces both frequencies, which would
  // otherwise stay weekly and daily.
  const monthEnd = { ...weekly([Mon, Tue, Wed, Thu, Fri]), bySetPos: [-1] };
  // The position in this list becomes part of the uid, so an entry inserted in the middle
  // renumbers those after it. The call with Minato Kaiun swaps the time zone without converting
  // the hours: it takes place at 18:00 in Tokyo, 09:00 UTC.
  const events: SampleEvent[] = [
    { subject: 'One-to-one with Jonas', with: [jonas], time: at(-8, Mon, 11, 11.5, weekly([Mon])) },
    {
      subject: 'Quay 4 steering group',
      with: [jonas, mei],
      room: 1,
      time: at(-8, Wed, 14, 15.5, weekly([Wed], 2)),
    },
    {
      subject: 'Month-end figures',
      by: mei,
      with: [clara, jonas],
      reply: 'TENTATIVE',
      time: at(-9, Mon, 16, 17, { ...monthEnd, freq: 'MONTHLY', userFreq: 'MONTHLY' }),
    },
    { subject: 'Focus time', time: at(-8, Fri, 13, 16, weekly([Fri])), reminder: null },
    { subject: 'Shift roster review', with: team, time: at(0, Mon, 14, 15) },
    { subject: 'Customs audit preparation', with: [mei], time: at(0, Tue, 9.5, 11) },
    { subject: 'Interview: shift supervisor', time: at(0, Tue, 10.5, 11.5), room: 1 },
    { subject: 'Lunch with Omar', location: 'The Ropewalk', time: at(0, Wed, 12, 13) },
    {
      subject: 'Expenses tool demonstration',
      by: mei,
      with: [clara],
      reply: 'DECLINED',
      time: at(0, Thu, 15, 16),
    },
    {
      subject: 'Fender supplier visit',
      with: [jonas],
      time: at(0, Fri, 10, 11),
      status: 'CANCELLED',
    },
    { subject: '海运物流 季度回顾', with: [liWei], time: at(1, Mon, 9, 10) },
    {
      subject: 'Schedule call with Minato Kaiun',
      with: [haruka],
      time: { ...at(1, Thu, 18, 19), timeZone: { id: 'Asia/Tokyo', offset: 9 * hourMs } },
    },
    {
      subject: 'Budget workshop',
      by: mei,
      with: [clara, jonas],
      room: 0,
      time: at(2, Mon, 13, 17),
    },
    { subject: 'Port conference, Rotterdam', time: days(2, Wed, 3), showAs: 'oof', reminder: null },
    { subject: 'Dredging survey debrief', with: [jonas], time: at(-1, Wed, 10, 11) },
    { subject: 'Insurance renewal', with: [mei], time: at(-2, Tue, 14, 15) },
    { subject: 'Emergency drill', location: 'Quay 2', time: at(3, Tue, 10, 12) },
    ...[
      { subject: 'MV Northern Aurora, quay 2', time: days(0, Tue, 2) },
      { subject: 'MV Levante Star: night discharge', time: at(0, Thu, 22, 28) },
      { subject: 'MV Haiyun Pearl, quay 4', time: days(0, Sat, 4) },
      { subject: 'Baltic feeder', time: at(-4, Mon, 6, 8, weekly([Mon, Thu])) },
    ].map((call) => ({ ...call, folderId: 'vessels', reminder: null })),
    ...[
      { subject: 'Choir', location: 'St Olave’s hall', time: at(-8, Tue, 18.5, 20, weekly([Tue])) },
      { subject: 'Dentist', time: at(1, Fri, 8, 9) },
      { subject: 'Mum’s birthday', time: days(1, Sat, 1, { freq: 'YEARLY', interval: 1 }) },
    ].map((entry) => ({ ...entry, folderId: 'personal', reminder: null })),
    { subject: 'Yard walk', by: jonas, time: at(-8, Tue, 13, 14, weekly([Tue, Thu])) },
    { subject: 'Forklift licence refresher', by: jonas, time: at(1, Mon, 13, 16) },
    { subject: 'Payment run', by: mei, time: at(-8, Tue, 10, 12, weekly([Tue, Fri])) },
    { subject: 'Annual leave', by: mei, time: days(3, Mon, 5), showAs: 'oof' },
    // So that free/busy has something to show for everyone.
    ...others.map((by, index) => {
      // Spreads the hours over the staff. Index 5 gets day 2 and hour 14, hence Wednesdays and
      // Fridays from 14:00 to 16:00. The day is at most 2, so the second one is Friday at the
      // latest, and no block ends after 17:00.
      const [day, hour] = [index % 3, 9 + (index % 7)];
      return {
        subject: 'Project work',
        by,
        time: at(-4, day, hour, hour + 2, weekly([day, day + 2])),
      };
    }),
  ];
  for (const [index, event] of events.entries()) add(`sample-${index + 1}`, event);
}
