import { CalendarFolderPermission } from 'corvane-interface';
import type { CalendarFolder } from '../records.ts';

export function canWriteCalendarFolder(folder: CalendarFolder | undefined): boolean {
  return folder?.permisson === CalendarFolderPermission.CalendarReadWrite;
}

export function canReadCalendarFolder(folder: CalendarFolder | undefined): boolean {
  return (
    folder?.permisson === CalendarFolderPermission.CalendarReadOnly ||
    canWriteCalendarFolder(folder)
  );
}
