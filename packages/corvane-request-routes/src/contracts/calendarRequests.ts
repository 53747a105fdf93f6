import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';
import type { AttachmentEntry } from '../records/mailRecords.ts';

/** Calendars, events, reminders and online meetings. */
export interface CalendarRequests {
  CalendarGetCalendarEventDetail(parameters: {
    storageType: string;
    storageOwner: string;
    itemId: string;
    full: '1';
  }): { data?: { attachList?: AttachmentEntry[]; [field: string]: unknown } };
  CalendarGetNotifyList(parameters: CalendarStore): { dataList: CalendarNotifyEvent[] };
  CalendarNotifyClearList(
    parameters: CalendarStore & { op: 'clear_notify'; opTarget: string },
  ): unknown;
  CalendarNotifySuspendList(
    parameters: CalendarStore & { op: 'suspend_notify'; opTarget: string; opContext: string },
  ): unknown;
  CalendarImportCalendar(parameters: { calendarId: string; fileInfo: EnvironmentRelatedFile }): {
    /** The import goes on, and a notice tells its end. */
    asyncNotify?: boolean;
  };
}

type CalendarStore = { storageOwner: string; storageType: string };

/** An event that has a reminder. Times are in epoch milliseconds. */
export interface CalendarNotifyEvent {
  id: string;
  subject?: string;
  location?: string;
  start: number;
  end: number;
  notifyTime?: number;
}
