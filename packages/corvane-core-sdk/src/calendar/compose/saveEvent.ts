import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { CalendarEventMethod, onlineMeetingMetaKey, toNumericBoolean } from 'corvane-interface';
import type { MeetingRoomCheckItem } from 'corvane-request-routes';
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
import { convertSDKEventTimeToRPCEventTimeForCreate } from '../utils/eventTime.ts';
import type { ComposeEventData } from './composeEventData.ts';

export type SaveEventError = BasicError & {
  /** The rooms that cannot be booked. Nothing has been saved. */
  checkRoomInvalidResultItems?: readonly MeetingRoomCheckItem[];
};

export interface EventToSave {
  /** Absent for a new event. */
  id?: string;
  /** Lets the service recognise a new event whose first response was lost. */
  uid: string;
  /** The saved event's `sequence` before this change. */
  sequence?: number;
  isMeeting: boolean;
  eventData: ComposeEventData;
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
  const rooms = event.eventData.meetingRooms.map(({ email }) => email);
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
    ...{ subject, location, folderId },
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

interface UnconfirmedSave {
  /** The form's, which alone repeats this save: in another one, the same change may be a new one. */
  uid: string;
  itemData: string;
  sequence?: number;
}

/** The latest save that failed: the service may have handled it all the same. */
const unconfirmedSaves = new WeakMap<object, UnconfirmedSave>();

/** Whether the service has a new event that was saved with this `uid`. */
export async function isUidSaved(
  deps: SdkDeps,
  { uid, eventData }: Pick<EventToSave, 'uid' | 'eventData'>,
): Promise<EitherResult<boolean>> {
  const events = await queryCalendarEventsByDateRange(deps, {
    start: eventData.startTimestamp,
    end: eventData.endTimestamp,
    folderIds: [eventData.folderId],
    hideRejectedEvents: false,
  });
  return events.applyOnOk((all) => all.some((saved) => saved.uid === uid));
}

async function isAlreadySaved(
  deps: SdkDeps,
  event: EventToSave,
  { sequence }: UnconfirmedSave,
): Promise<EitherResult<boolean>> {
  if (!event.id) return isUidSaved(deps, event);
  const saved = await fetchRpcEvent(deps, event.id);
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
  const earlier = unconfirmedSaves.get(deps.globalEventBus);
  let lost = earlier?.uid === event.uid && earlier.itemData === itemData ? earlier : undefined;

  // Whoever gives up after a failure has invited nobody.
  const result = await resendIfLost(async () => {
    // The service has told the participants, but not this client whom it couldn't invite.
    const isSaved = event.isMeeting && lost ? await isAlreadySaved(deps, event, lost) : ok(false);
    if (isSaved.isErr()) return isSaved;
    lost ??= { uid: event.uid, itemData, sequence: event.sequence };
    const needNotify = toNumericBoolean(event.isMeeting && !isSaved.value);
    const parameters = JSON.stringify({ needNotify });
    const request = { ...store, itemData, parameters };
    return deps.requestClient.request('CalendarSaveCalendarEvent', request);
  });
  if (result.isErr() && lost) unconfirmedSaves.set(deps.globalEventBus, lost);
  else unconfirmedSaves.delete(deps.globalEventBus);
  return result.applyOnOk(({ data }) => ({
    id: data?.id,
    failRecipients: data?.failRecipients ?? [],
  }));
}
