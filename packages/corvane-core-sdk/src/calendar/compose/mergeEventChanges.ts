import type { ComposeEventData } from './composeEventData.ts';

/** Fields that only make sense together are taken together. */
const fieldGroups: readonly (readonly (keyof ComposeEventData)[])[] = [
  ['subject'],
  ['body'],
  ['location'],
  ['folderId'],
  ['startTimestamp', 'endTimestamp', 'allDay', 'recurrenceRule', 'timeZone'],
  ['needNotify', 'alarmMinutesBeforeMeeting', 'storedReminders'],
  ['requiredParticipants'],
  ['optionalParticipants'],
  ['meetingRooms'],
  ['onlineMeeting'],
];

/**
 * Saving replaces the whole event. The fields that the user has left as they were when the editor
 * opened follow the latest event, which another device may have changed meanwhile.
 */
export function mergeEventChanges({
  edited,
  opened,
  latest,
}: Record<'edited' | 'opened' | 'latest', ComposeEventData>): ComposeEventData {
  const textOf = (event: ComposeEventData, group: readonly (keyof ComposeEventData)[]) =>
    JSON.stringify(group.map((field) => event[field]));
  const untouched = fieldGroups.filter((group) => textOf(edited, group) === textOf(opened, group));
  return {
    ...edited,
    ...Object.fromEntries(untouched.flat().map((field) => [field, latest[field]])),
  };
}
