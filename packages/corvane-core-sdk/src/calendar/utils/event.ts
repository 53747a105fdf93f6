import { CalendarEventStatus, RpcCalendarEventStatus } from 'corvane-interface';
import type { RpcCalendarEvent } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { readCalendarOnlineMeeting } from '../onlineMeeting.ts';
import type { CalendarEvent, CalendarEventDetail, CalendarEventReminder } from '../records.ts';
import { convertRPCEventTimeForReceiveToSDKEventTime } from './eventTime.ts';
import { stripShareIdPrefix } from './stripShareIdPrefix.ts';

export const rpcStatusMap = {
  [RpcCalendarEventStatus.Confirmed]: CalendarEventStatus.Confirmed,
  [RpcCalendarEventStatus.Cancelled]: CalendarEventStatus.Cancelled,
} as const;

export function resolveCalendarEventReminder(
  alarmList: RpcCalendarEvent['alarmList'],
): CalendarEventReminder {
  if (!alarmList) return { state: 'unknown' };
  const [first] = alarmList;
  if (!first) return { state: 'disabled' };
  return { state: 'enabled', minutesBeforeStart: Math.floor((0 - first.duration) / 60_000) };
}

export function convertRpcEventToCalendarEvent(event: RpcCalendarEvent): CalendarEvent {
  const time = convertRPCEventTimeForReceiveToSDKEventTime(event.time);
  return {
    start: time.start,
    end: time.end,
    allDay: time.allDay,
    timeZone: time.timeZone,
    recurrenceRule: time.recurrenceRule,
    id: event.id,
    primaryId: event.primaryId,
    legacyItemId: event.legacyItemId,
    uid: event.uid ?? stripShareIdPrefix(event.primaryId),
    folderId: event.folderId,
    owner: event.owner,
    subject: event.subject ?? '',
    location: event.location ?? '',
    status: rpcStatusMap[event.status],
    method: event.method,
    organizer: event.organizer,
    isOrganizer: event.isOrganizer ?? false,
    required: event.required ?? [],
    optional: event.optional ?? [],
    meetingRooms: event.meetingRoom ?? [],
    replyStatus: event.replyStatus,
    reminder: resolveCalendarEventReminder(event.alarmList),
    notifyTime: event.notifyTime,
    tagIds: event.tagIds ?? [],
    recurrenceId: event.recurrenceId,
    isRecurrenceEvent: Boolean(event.occurrence || event.recurrenceId || event.time.recurrence),
    clientExtraInfo: event.clientExtraInfo ?? {},
    onlineMeeting: readCalendarOnlineMeeting(event),
  };
}

export function convertRpcEventDetailToCalendarEventDetail(
  deps: Pick<SdkDeps, 'extractExternalAttachmentsFromMailBody'>,
  detail: RpcCalendarEvent,
): CalendarEventDetail {
  const { body = '', html = false, attachList = [], bigAttachList = [] } = detail;
  const extracted = body && html ? deps.extractExternalAttachmentsFromMailBody(body) : undefined;
  return {
    ...convertRpcEventToCalendarEvent(detail),
    sequence: detail.seq,
    alarmList: detail.alarmList,
    attachList,
    bigAttachList,
    body: { content: extracted?.mailBody ?? body, html },
    externalAttachments: extracted?.attachments,
  };
}
