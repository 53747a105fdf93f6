import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { CalendarEventMethod, NumericBoolean, onlineMeetingMetaKey } from 'corvane-interface';
import type { MeetingRoomCheckItem } from 'corvane-request-routes';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { resendIfLost } from '../../base/resendIfLost.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import {
  type AttachmentPayload,
  isExternalAttachment,
} from '../../mail/compose/attachments/mailAttachment.ts';
import { toBigAttachment, toNormalAttachment } from '../../mail/compose/send/sendMailPayload.ts';
import { getCalendarStore } from '../calendarStore.ts';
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

/** Saves the event, books its rooms and invites its participants. */
export async function saveEvent(
  deps: SdkDeps,
  event: EventToSave,
): Promise<EitherResult<{ id?: string; failRecipients: string[] }, SaveEventError>> {
  const rooms = await checkMeetingRooms(deps, event);
  if (rooms.isErr()) return rooms;
  const request = {
    ...(await getCalendarStore(deps)),
    itemData: JSON.stringify(toItemData(deps, event)),
    parameters: JSON.stringify({
      needNotify: event.isMeeting ? NumericBoolean.True : NumericBoolean.False,
    }),
  };
  // Whoever gives up after a failure has invited nobody.
  const { result } = await resendIfLost(() =>
    deps.requestClient.request('CalendarSaveCalendarEvent', request),
  );
  return result.applyOnOk(({ data }) => ({
    id: data?.id,
    failRecipients: data?.failRecipients ?? [],
  }));
}
