import { gatewayPost, read, webmail, write } from './endpoint.ts';

/** Calendars, events, reminders and online meetings. */
export const calendarEndpoints = {
  CalendarAddFolder: write(webmail('calendar/addFolder')),
  CalendarCheckMeetingRooms: read(webmail('calendar/checkMeetingRooms')),
  CalendarConvertLegacyEventId: read(gatewayPost('v2/events/convertLegacyId')),
  CalendarDeleteEvents: write(webmail('calendar/deleteEvents')),
  CalendarFolderChangeShareTo: write(webmail('calendar/changeFolderShareTo')),
  CalendarGetCalendarEventDetail: read(webmail('mms/loadMimeItem')),
  CalendarGetMailEvent: read(webmail('mms/loadMimeItem')),
  CalendarGetNotifyList: read(webmail('calendar/getNotifyList')),
  CalendarGetSchedule: read(gatewayPost('v2/calendars/getSchedule')),
  CalendarImportCalendar: write(gatewayPost('v2/me/calendars/{calendarId}/$value')),
  CalendarNotifyClearList: write(webmail('calendar/clearNotifyList')),
  CalendarNotifySuspendList: write(webmail('calendar/suspendNotifyList')),
  CalendarQueryCalendarEvents: read(webmail('calendar/queryCalendarEvents')),
  CalendarQueryCalendarEventsByDateRange: read(webmail('calendar/queryCalendarEventsByDateRange')),
  CalendarQueryCalendarFolders: read(webmail('calendar/queryCalendarFolders')),
  CalendarRemoveFolder: write(webmail('calendar/removeFolder')),
  CalendarSaveCalendarEvent: write(webmail('calendar/saveCalendarEvent')),
  CalendarUpdateEventReminders: write(gatewayPost('v2/events/updateReminders')),
  CalendarUpdateEventTags: write(gatewayPost('v2/events/updateTags')),
  CalendarUpdateFolder: write(webmail('calendar/updateFolder')),

  OnlineMeetingCreate: write(gatewayPost('v2/onlineMeetings/create')),
  OnlineMeetingGet: read(gatewayPost('v2/onlineMeetings/get')),
  OnlineMeetingGetCapabilities: read(gatewayPost('v2/onlineMeetings/getCapabilities')),
};
