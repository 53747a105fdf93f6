import { CalendarEventMethod, CalendarEventStatus } from 'corvane-interface';
import { isSameEmail } from 'corvane-spec';
import { canReadCalendarFolder, canWriteCalendarFolder } from '../folders/permissions.ts';
import type { CalendarEvent, CalendarFolder } from '../records.ts';

/** All false until the event and its calendar are known. */
export interface CalendarEventPermissions {
  isCurrentUserOrganizer: boolean;
  canEdit: boolean;
  canDelete: boolean;
  /** The user organizes the meeting, and it is still on. */
  canCancel: boolean;
  canForward: boolean;
  canReply: boolean;
  canViewReplyStatus: boolean;
}

export function resolveEventPermissions(
  event: CalendarEvent | undefined,
  folder: CalendarFolder | undefined,
  loginEmail: string | undefined,
): CalendarEventPermissions {
  const canRead = canReadCalendarFolder(folder);
  const canWrite = canWriteCalendarFolder(folder);
  const isOwn = folder?.isShared === false;
  const isOn = event?.status === CalendarEventStatus.Confirmed;
  const isMeeting = event !== undefined && event.method !== CalendarEventMethod.Publish;
  const isOrganizersCopy = event?.isOrganizer ?? false;
  const namesUser = isSameEmail(event?.organizer?.email, loginEmail);
  const isInvitation = isMeeting && !isOrganizersCopy && isOn;
  return {
    isCurrentUserOrganizer: namesUser || (isOwn && isOrganizersCopy),
    canEdit: canWrite && isOn && (isOrganizersCopy || !isMeeting),
    canDelete: canWrite,
    canCancel: canWrite && isOn && isMeeting && isOrganizersCopy,
    canForward: isOwn && isOn,
    canReply: isOwn && isInvitation,
    canViewReplyStatus: canRead && isInvitation,
  };
}
