import type { AttachmentPayload } from '../../mail/compose/attachments/mailAttachment.ts';
import type { ComposeEventData } from './composeEventData.ts';

/** Fields that only make sense together are taken together. */
export const fieldGroups: readonly (readonly (keyof ComposeEventData)[])[] = [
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

/** Equal for the same stored file, whatever entry of an editor holds it. */
export const describeFile = (file: AttachmentPayload) =>
  JSON.stringify({ ...file, id: undefined, clientId: undefined });

/** Also equal for an upload and what the service has made of it. */
export const describeStoredFile = ({ filename, size }: AttachmentPayload) =>
  JSON.stringify([filename, size]);

type Versions = Record<'edited' | 'opened' | 'latest', ComposeEventData>;

export const textOf = (
  event: Partial<Record<keyof ComposeEventData, unknown>>,
  group: readonly (keyof ComposeEventData)[],
) => JSON.stringify(group.map((field) => event[field]));

/**
 * Saving replaces the whole event. The fields that the user has left as they were when the editor
 * opened follow the latest event, which another device may have changed meanwhile.
 */
export function mergeEventChanges({ edited, opened, latest }: Versions): ComposeEventData {
  const untouched = fieldGroups.filter((group) => textOf(edited, group) === textOf(opened, group));
  return {
    ...edited,
    ...Object.fromEntries(untouched.flat().map((field) => [field, latest[field]])),
  };
}
