import { emailKey, uniqueByEmail } from 'corvane-spec';
import type { AttachmentPayload } from '../../mail/compose/attachments/mailAttachment.ts';
import type { ComposeEventData } from './composeEventData.ts';

export const timeFields = [
  'startTimestamp',
  'endTimestamp',
  'allDay',
  'recurrenceRule',
  'timeZone',
] as const;

/** Fields that only make sense together are taken together. */
export const fieldGroups: readonly (readonly (keyof ComposeEventData)[])[] = [
  ['subject'],
  ['body'],
  ['location'],
  ['folderId'],
  timeFields,
  ['needNotify', 'alarmMinutesBeforeMeeting', 'storedReminders'],
  ['onlineMeeting'],
];

export const listsOfPeople = [
  'requiredParticipants',
  'optionalParticipants',
  'meetingRooms',
] as const;

/** Equal for the same stored file, whatever entry of an editor holds it. */
export const describeFile = (file: AttachmentPayload) =>
  JSON.stringify({ ...file, id: undefined, clientId: undefined });

/** Also equal for an upload and what the service has made of it. */
export const describeStoredFile = ({ filename, size }: AttachmentPayload) =>
  JSON.stringify([filename, size]);

export type EventVersions = Record<'edited' | 'opened' | 'latest', ComposeEventData>;

export const textOf = (
  event: Partial<Record<keyof ComposeEventData, unknown>>,
  group: readonly (keyof ComposeEventData)[],
) => JSON.stringify(group.map((field) => event[field]));

/** Returns a function that names the lists in which an event has someone. */
function indexPeople(event: ComposeEventData) {
  const lists = new Map<string, string>();
  for (const list of listsOfPeople) {
    for (const { email } of event[list]) {
      const key = emailKey(email);
      lists.set(key, `${lists.get(key) ?? ''} ${list}`);
    }
  }
  return (email: string) => lists.get(emailKey(email)) ?? '';
}

/** Follows the latest event for everyone whom the user has neither added, removed nor moved. */
function mergePeople({ edited, opened, latest }: EventVersions) {
  const findEdited = indexPeople(edited);
  const findOpened = indexPeople(opened);
  const findLatest = indexPeople(latest);
  const findLists = (email: string) =>
    findEdited(email) === findOpened(email) ? findLatest(email) : findEdited(email);
  return listsOfPeople.map((list) => {
    const people = uniqueByEmail([...edited[list], ...latest[list]]);
    return [list, people.filter(({ email }) => findLists(email).includes(list))];
  });
}

/**
 * Saving replaces the whole event. The fields that the user has left as they were when the editor
 * opened follow the latest event, which another device may have changed meanwhile. So does each
 * participant and room.
 */
export function mergeEventChanges(versions: EventVersions): ComposeEventData {
  const { edited, opened, latest } = versions;
  const untouched = fieldGroups.filter((group) => textOf(edited, group) === textOf(opened, group));
  return {
    ...edited,
    ...Object.fromEntries(untouched.flat().map((field) => [field, latest[field]])),
    ...Object.fromEntries(mergePeople(versions)),
  };
}
