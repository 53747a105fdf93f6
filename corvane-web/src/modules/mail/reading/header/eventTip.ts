/** Undefined for an invitation that still holds. */
export function getEventTipKey(invitation: {
  isCancelled: boolean;
  isLatest: boolean;
  isRecurring: boolean;
  enableEventReminderEdit?: boolean;
}) {
  if (invitation.isCancelled) return 'calendar.tips.meeting.canceled';
  if (invitation.isLatest) return undefined;
  return invitation.enableEventReminderEdit && invitation.isRecurring
    ? 'calendar.reminder.outdated'
    : 'calendar.tips.meeting.outdated';
}
