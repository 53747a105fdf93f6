import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { CalendarEventMethod, onlineMeetingMetaKey, toNumericBoolean } from 'corvane-interface';
import type { MeetingRoomCheckItem } from 'corvane-request-routes';
import { emailKey } from 'corvane-spec';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { resendIfLost } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import {
  type AttachmentPayload,
  isExternalAttachment,
} from '../../mail/compose/attachments/mailAttachment.ts';
import { toBigAttachment, toNormalAttachment } from '../../mail/compose/send/sendMailPayload.ts';
import { getCalendarStore } from '../calendarStore.ts';
import { fetchRpcEvent } from '../detail/fetchEvent.ts';
import { queryCalendarEventsByDateRange } from '../list/queryEvents.ts';
import type { CalendarEvent } from '../records.ts';
import { convertSDKEventTimeToRPCEventTimeForCreate } from '../utils/eventTime.ts';
import type { ComposeEventData, EventParticipant } from './composeEventData.ts';

export type SaveEventError = BasicError & {
  /** The rooms that cannot be booked. Nothing has been saved. */
  checkRoomInvalidResultItems?: readonly MeetingRoomCheckItem[];
  /** The latest values of what both the user and somebody else have changed. Nothing has been saved. */
  conflicts?: Partial<ComposeEventData>;
};

export interface EventToSave {
  /** Absent for a new event. */
  id?: string;
  /** Lets the service recognise a new event whose first response was lost. */
  uid: string;
  /** The saved event's `sequence` before this change. */
  sequence?: number;
  isMeeting: boolean;
  /** The participants have been told of this change, by an earlier save whose response got lost. */
  isKnown: boolean;
  eventData: ComposeEventData;
  /** The rooms that the saved event has at the same time. */
  bookedRooms: readonly EventParticipant[];
  timeZone: SafeTimeZoneInfo;
  attachments: readonly AttachmentPayload[];
}

function toWireTime({ eventData, timeZone }: EventToSave) {
  const { startTimestamp: start, endTimestamp: end, allDay, recurrenceRule } = eventData;
  const time = { start, end, allDay, recurrenceRule };
  return convertSDKEventTimeToRPCEventTimeForCreate(time, timeZone);
}

async function checkMeetingRooms(
  deps: SdkDeps,
  event: EventToSave,
): Promise<EitherResult<undefined, SaveEventError>> {
  const booked = new Set(event.bookedRooms.map(({ email }) => emailKey(email)));
  // Somebody else may have a booked room now, at the time of an occurrence that was cancelled.
  const rooms = event.eventData.meetingRooms
    .map(({ email }) => email)
    .filter((email) => !booked.has(emailKey(email)));
  if (rooms.length === 0 || !event.isMeeting) return ok();
  const response = await deps.requestClient.request('CalendarCheckMeetingRooms', {
    ...(await getCalendarStore(deps)),
    query: JSON.stringify({ rooms, time: toWireTime(event), eventId: event.id ?? event.uid }),
  });
  if (response.isErr()) return response;
  const invalid = response.value.dataList.filter(({ isValid }) => !isValid);
  if (invalid.length === 0) return ok();
  return err({
    code: GlobalErrCode.CALENDAR_MEETING_ROOM_UNAVAILABLE,
    reason: 'A meeting room cannot be booked.',
    checkRoomInvalidResultItems: invalid,
  });
}

function toItemData(deps: SdkDeps, event: EventToSave) {
  const { id, uid, isMeeting, eventData, attachments } = event;
  const { subject, location, folderId, organizer, sender, onlineMeeting } = eventData;
  const meta = onlineMeeting?.isOk() ? onlineMeeting.value : null;
  return {
    ...(id ? { id } : { uid }),
    subject,
    location,
    folderId,
    // An organizer chosen while there were participants would get a copy of the appointment.
    ...(isMeeting && { organizer, sender }),
    method: isMeeting ? CalendarEventMethod.Request : CalendarEventMethod.Publish,
    required: isMeeting ? eventData.requiredParticipants : [],
    optional: isMeeting ? eventData.optionalParticipants : [],
    meetingRoom: isMeeting ? eventData.meetingRooms : [],
    time: toWireTime(event),
    ...(eventData.storedReminders ?? {
      alarmList: eventData.needNotify
        ? [{ duration: -eventData.alarmMinutesBeforeMeeting * 60_000 }]
        : [],
    }),
    html: true,
    body: deps.embedExternalAttachmentsInMailBody({
      attachments: attachments.filter(isExternalAttachment),
      mailBody: eventData.body,
    }),
    attachList: attachments.flatMap(toNormalAttachment),
    bigAttachList: attachments.flatMap(toBigAttachment),
    // The service keeps what isn't named, so unreadable meeting data survives an edit.
    newExtend:
      meta || onlineMeeting === null ? { [onlineMeetingMetaKey]: JSON.stringify(meta) } : {},
  };
}

/** The event that an earlier save has created under this `uid`, at the time that it was saved with. */
export async function findNewEvent(
  deps: SdkDeps,
  uid: string,
  { startTimestamp: start, endTimestamp, folderId }: ComposeEventData,
): Promise<EitherResult<CalendarEvent | undefined>> {
  // An event without a duration lies in no range without one.
  const end = Math.max(endTimestamp, start + 60_000);
  const query = { start, end, folderIds: [folderId], hideRejectedEvents: false };
  const events = await queryCalendarEventsByDateRange(deps, query);
  return events.applyOnOk((all) => all.find((saved) => saved.uid === uid));
}

async function isAlreadySaved(
  deps: SdkDeps,
  { id, uid, sequence, eventData }: EventToSave,
): Promise<EitherResult<boolean>> {
  if (!id) {
    const created = await findNewEvent(deps, uid, eventData);
    return created.applyOnOk((found) => found !== undefined);
  }
  const saved = await fetchRpcEvent(deps, id);
  return saved.applyOnOk(({ seq }) => sequence !== undefined && (seq ?? 0) > sequence);
}

/** Saves the event, books its rooms and invites its participants. */
export async function saveEvent(
  deps: SdkDeps,
  event: EventToSave,
): Promise<EitherResult<{ id?: string; failRecipients: string[] }, SaveEventError>> {
  const rooms = await checkMeetingRooms(deps, event);
  if (rooms.isErr()) return rooms;
  const store = await getCalendarStore(deps);
  const itemData = JSON.stringify(toItemData(deps, event));
  const { id, isMeeting, isKnown, sequence } = event;
  let isSent = false;

  async function send() {
    // The service has told the participants, but not this client whom it couldn't invite.
    const isTold =
      isSent && isMeeting && !isKnown ? await isAlreadySaved(deps, event) : ok(isKnown);
    if (isTold.isErr()) return isTold;
    isSent = true;
    const parameters = JSON.stringify({ needNotify: toNumericBoolean(isMeeting && !isTold.value) });
    const request = { ...store, itemData, parameters };
    return deps.requestClient.request('CalendarSaveCalendarEvent', request);
  }
  // Whoever gives up after a failure has invited nobody.
  const canTell = !isMeeting || isKnown || !id || sequence !== undefined;
  const result = canTell ? await resendIfLost(send) : await send();
  return result.applyOnOk(({ data }) => ({
    id: data?.id,
    failRecipients: data?.failRecipients ?? [],
  }));
}
