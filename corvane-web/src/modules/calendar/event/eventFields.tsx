/*
 * Builds the rows that say when and where an event is, who takes part and which calendar holds it.
 * `MainFields` puts most of them together from a loaded event and decides which apply; the others
 * are exported for the card and similar views. Times are worked out from three zones: the
 * account's, the event's and the computer's. A row without anything to show returns null, so
 * callers needn't check first.
 */
import {
  type CalendarEvent,
  type EventAttendee,
  isEventOccurrence,
  toSafeTimeZone,
} from 'corvane-core-sdk';
import { CalendarEventMethod, CalendarEventStatus } from 'corvane-interface';
import { dayjs } from 'corvane-utils';
import { styled } from 'styled-components';
import { RowsOnDemand } from '#web/components/RowsOnDemand.tsx';
import { useAccountName, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  findEventResponse,
  getEventTimeDescription,
  type LoadedEvent,
  useEventDetail,
} from '#web/modules/invitation/index.ts';
import { PeopleInfoCardMenu } from '#web/modules/people/index.ts';
import { getDisplayOffset } from '#web/service/timeZone/index.ts';
import { normalizeCalendarFolder } from '../folders/useCalendarFolder.ts';
import { getRecurrenceDescription } from '../recurrence/description.ts';
import { EventField } from './EventField.tsx';
import { Note, TextLink, Warning } from './eventLayout.ts';
import { JoinMeetingField } from './JoinMeetingField.tsx';
import { LocationText } from './LocationText.tsx';

const Person = styled(TextLink)`
  display: inline-flex;
  align-items: center;
  gap: 4px;
  margin-inline-end: 4px;
  color: inherit;
  text-align: start;
`;

const Dot = styled.span`
  flex: none;
  width: 10px;
  height: 10px;
  border-radius: 50%;
`;

/** Names the account's offset where it differs from that of the computer's clock. */
export function TimeField({ event }: { event: CalendarEvent }) {
  const { t } = useTranslation();
  const userTimeZone = useTimeZone();
  const { start, end, allDay: isAllDay } = event;
  const eventTimeZone = toSafeTimeZone(event.timeZone);
  // Taken at the event's start and not now, so daylight saving time on that day counts.
  const offset = dayjs.safeTz(start, userTimeZone).utcOffset();
  // `getTimezoneOffset` counts minutes with the opposite sign, hence the minus. With the account
  // at UTC+2 and the computer at UTC, 120 is compared with 0 and the note appears; with both at
  // UTC+2, -(-120) equals 120 and it doesn't. An all-day event has no hours to explain.
  const differs = !isAllDay && offset !== -new Date(start).getTimezoneOffset();
  const content = (
    <>
      {getEventTimeDescription({ start, end, isAllDay, userTimeZone, eventTimeZone }, t)}
      {differs && <Note>UTC{getDisplayOffset(offset)}</Note>}
    </>
  );
  return <EventField title={t('calendar.field.time')} content={content} />;
}

/** Names the zone of a series whose hours differ from the user's. */
function RecurrenceField({ event }: { event: CalendarEvent }) {
  const { t } = useTranslation();
  const userTimeZone = useTimeZone();
  // For an occurrence, the rule is read from its series, loaded by `primaryId`. Any other event
  // passes undefined and describes itself.
  const loaded = useEventDetail(isEventOccurrence(event) ? event.primaryId : undefined).value;
  // Until the series has loaded, or if it can't be, the occurrence's own values are used.
  const { start, end, allDay, recurrenceRule, timeZone } = loaded?.detail ?? event;
  const time = { startTimestamp: start, endTimestamp: end, isAllDay: allDay, recurrenceRule };
  const zone = toSafeTimeZone(timeZone);
  const description = getRecurrenceDescription(time, zone, t);
  const offset = dayjs.safeTz(event.start, zone).utcOffset();
  // Both offsets are taken at this event's start, because two zones may differ for part of the
  // year only. A series at UTC+1 in winter and UTC+2 in summer, seen by a user who stays at UTC+1,
  // compares 120 with 60 in summer and names its zone; in winter 60 equals 60 and it doesn't.
  const differs = !allDay && offset !== dayjs.safeTz(event.start, userTimeZone).utcOffset();
  // Without a description the zone is left out too, as there are no hours it could refer to.
  const content = (
    <>
      {description || t('calendar.field.recurrence.unknown')}
      {description && differs && <Note>{zone.timeZone}</Note>}
    </>
  );
  return <EventField title={t('calendar.field.recurrence')} content={content} />;
}

export function PeopleField({
  title,
  people,
}: {
  title: string;
  people: readonly EventAttendee[];
}) {
  const { t } = useTranslation();
  if (people.length === 0) return null;
  const content = people.map(({ email, displayName, partStat }) => {
    // A status without a matching response gives no icon, and the tooltip says that there is no
    // reply.
    const response = findEventResponse(partStat);
    return (
      <PeopleInfoCardMenu key={email} address={email} displayName={displayName}>
        <Person
          title={t(response ? `calendar.reply.${response.name}.done` : 'calendar.reply.none')}
        >
          {displayName || email}
          {response?.icon}
        </Person>
      </PeopleInfoCardMenu>
    );
  });
  return <EventField title={title} content={<RowsOnDemand rows={content} />} />;
}

/** When and where the event is, and who has called it. */
export function MainFields({ event: { detail } }: { event: LoadedEvent }) {
  const { t } = useTranslation();
  const { location, meetingRooms, organizer, onlineMeeting } = detail;
  // An event with the method `Publish` is no meeting, so its organizer isn't shown.
  const isMeeting = detail.method !== CalendarEventMethod.Publish;
  // A location that merely repeats a booked room is left out, since the room has its own row. The
  // match is exact: "Room 4" is dropped beside a room "Room 4", while "Room 4, side door" stays.
  const isRoomName = meetingRooms.some(({ displayName }) => displayName === location);
  // Cancelling adds the warning at the top and also takes away the link to join. That link further
  // needs `onlineMeeting` to be a successful result.
  const isCancelled = detail.status === CalendarEventStatus.Cancelled;
  return (
    <>
      {isCancelled && <Warning>{t('calendar.tips.meeting.canceled')}</Warning>}
      <TimeField event={detail} />
      {detail.isRecurrenceEvent && <RecurrenceField event={detail} />}
      {location && !isRoomName && (
        <EventField
          title={t('calendar.field.location')}
          content={<LocationText text={location} />}
        />
      )}
      <PeopleField title={t('calendar.field.room')} people={meetingRooms} />
      {onlineMeeting?.isOk() && !isCancelled && <JoinMeetingField meta={onlineMeeting.value} />}
      {isMeeting && organizer && (
        <EventField
          title={t('calendar.field.organizer')}
          content={
            <PeopleInfoCardMenu address={organizer.email} displayName={organizer.displayName}>
              <Person>{organizer.displayName || organizer.email}</Person>
            </PeopleInfoCardMenu>
          }
        />
      )}
    </>
  );
}

export function FolderField({ folder }: Pick<LoadedEvent, 'folder'>) {
  const { t } = useTranslation();
  const accountName = useAccountName();
  // The folder may be unknown, and then the row is missing.
  if (!folder) return null;
  const content = (
    <>
      <Dot style={{ background: folder.color }} />
      {normalizeCalendarFolder(folder, t).name}
      {accountName && <Note>{accountName}</Note>}
    </>
  );
  return <EventField title={t('label.nocolon.calendar')} content={content} />;
}
