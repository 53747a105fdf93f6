import {
  gatewayPost,
  inAnyOrder,
  read,
  removal,
  repeatableWrite,
  webmail,
  write,
} from './endpoint.ts';

/** Calendars, events, reminders and online meetings. */
export const calendarEndpoints = {
  CalendarAddFolder: write(webmail('calendar/addFolder')),
  CalendarCheckMeetingRooms: read(webmail('calendar/checkMeetingRooms')),
  CalendarConvertLegacyEventId: read(gatewayPost('v2/events/convertLegacyId')),
  CalendarDeleteEvents: removal(webmail('calendar/deleteEvents'), ['opTarget']),
  CalendarFolderChangeShareTo: repeatableWrite(webmail('calendar/changeFolderShareTo'), [
    'shareObject',
  ]),
  CalendarGetCalendarEventDetail: read(webmail('mms/loadMimeItem')),
  CalendarGetMailEvent: read(webmail('mms/loadMimeItem')),
  CalendarGetNotifyList: read(webmail('calendar/getNotifyList')),
  CalendarGetSchedule: read(gatewayPost('v2/calendars/getSchedule')),
  CalendarImportCalendar: write(gatewayPost('v2/me/calendars/{calendarId}/$value')),
  CalendarNotifyClearList: repeatableWrite(webmail('calendar/clearNotifyList'), ['opTarget']),
  CalendarNotifySuspendList: repeatableWrite(webmail('calendar/suspendNotifyList'), ['opTarget']),
  CalendarQueryCalendarEvents: read(webmail('calendar/queryCalendarEvents')),
  CalendarQueryCalendarEventsByDateRange: read(webmail('calendar/queryCalendarEventsByDateRange')),
  CalendarQueryCalendarFolders: read(webmail('calendar/queryCalendarFolders')),
  CalendarRemoveFolder: removal(webmail('calendar/removeFolder'), ['parameters']),
  CalendarSaveCalendarEvent: write(webmail('calendar/saveCalendarEvent')),
  CalendarUpdateEventReminders: repeatableWrite(gatewayPost('v2/events/updateReminders'), [
    'eventId',
  ]),
  CalendarUpdateEventTags: repeatableWrite(gatewayPost('v2/events/updateTags'), ['eventId']),
  CalendarUpdateFolder: repeatableWrite(webmail('calendar/updateFolder'), ['parameters']),

  // The same `requestId` returns the same meeting.
  OnlineMeetingCreate: repeatableWrite(gatewayPost('v2/onlineMeetings/create'), inAnyOrder),
  OnlineMeetingGet: read(gatewayPost('v2/onlineMeetings/get')),
  OnlineMeetingGetCapabilities: read(gatewayPost('v2/onlineMeetings/getCapabilities')),
};
