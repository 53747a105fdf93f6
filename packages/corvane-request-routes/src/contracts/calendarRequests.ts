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
  CalendarImportCalendar(parameters: { calendarId: string; fileInfo: EnvironmentRelatedFile }): {
    /** The import goes on, and a notice tells its end. */
    asyncNotify?: boolean;
  };
}
