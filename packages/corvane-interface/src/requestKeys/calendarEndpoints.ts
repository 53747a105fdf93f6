import { gatewayPost, webmail } from './endpoint.ts';

/** Calendars, events, reminders and online meetings. */
export const calendarEndpoints = {
  CalendarAddFolder: webmail('calendar/addFolder'),
  CalendarCheckMeetingRooms: webmail('calendar/checkMeetingRooms'),
  CalendarConvertLegacyEventId: gatewayPost('v2/events/convertLegacyId'),
  CalendarDeleteEvents: webmail('calendar/deleteEvents'),
  CalendarFolderChangeShareTo: webmail('calendar/changeFolderShareTo'),
  CalendarGetCalendarEventDetail: webmail('mms/loadMimeItem'),
  CalendarGetMailEvent: webmail('mms/loadMimeItem'),
  CalendarGetNotifyList: webmail('calendar/getNotifyList'),
  CalendarGetSchedule: gatewayPost('v2/calendars/getSchedule'),
  CalendarImportCalendar: gatewayPost('v2/me/calendars/{calendarId}/$value'),
  CalendarNotifyClearList: webmail('calendar/clearNotifyList'),
  CalendarNotifySuspendList: webmail('calendar/suspendNotifyList'),
  CalendarQueryCalendarEvents: webmail('calendar/queryCalendarEvents'),
  CalendarQueryCalendarEventsByDateRange: webmail('calendar/queryCalendarEventsByDateRange'),
  CalendarQueryCalendarFolders: webmail('calendar/queryCalendarFolders'),
  CalendarRemoveFolder: webmail('calendar/removeFolder'),
  CalendarSaveCalendarEvent: webmail('calendar/saveCalendarEvent'),
  CalendarUpdateEventReminders: gatewayPost('v2/events/updateReminders'),
  CalendarUpdateEventTags: gatewayPost('v2/events/updateTags'),
  CalendarUpdateFolder: webmail('calendar/updateFolder'),

  OnlineMeetingCreate: gatewayPost('v2/onlineMeetings/create'),
  OnlineMeetingGet: gatewayPost('v2/onlineMeetings/get'),
  OnlineMeetingGetCapabilities: gatewayPost('v2/onlineMeetings/getCapabilities'),
};
