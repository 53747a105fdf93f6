import { sortedEmailKeys } from 'corvane-spec';
import { toBareText } from '../../base/toBareText.ts';
import type { AttachmentPayload } from '../../mail/compose/attachments/mailAttachment.ts';
import { getComposeAttachmentsOfMail } from '../../mail/compose/attachments/storedAttachments.ts';
import type { CalendarEventDetail, RecurrenceRule } from '../records.ts';
import { convertRecurrenceRuleToRPCEventRecurrenceRuleForCreate as toWireRule } from '../utils/recurrenceRule.ts';
import { toEditedFields, withWorkingHour } from './beforeCanEdit.ts';
import { type ComposeEventData, toEventParticipant } from './composeEventData.ts';
import { noSequence, type OpenedEvent, type UnconfirmedSave } from './eventBackup.ts';
import {
  describeFile,
  describeStoredFile,
  type EventVersions,
  fieldGroups,
  listsOfPeople,
  mergeEventChanges,
  textOf,
} from './mergeEventChanges.ts';

/** An event as a form has it. */
interface EventForm {
  eventData: ComposeEventData;
  attachments: readonly AttachmentPayload[];
}

const allGroups = [...fieldGroups, ...listsOfPeople.map((list) => [list])];

/** What was sent, to the letter. */
const describeForm = ({ eventData, attachments }: EventForm): string[] => [
  ...allGroups.map((group) => textOf(eventData, group)),
  textOf(eventData, ['organizer', 'sender']),
  attachments.map(describeFile).join(),
];

/** The days on which a series takes place, whenever it begins or ends. */
export function describeDays(rule: RecurrenceRule): string {
  const { freq, interval, byWeekdayList = [], byMonthDayList, byMonthList, bySetPos } = rule;
  const weekdays = byWeekdayList.map(({ weekday, nth }) => `${nth}:${weekday}`).sort();
  // An absent list says the same as an empty one.
  return [freq, interval, weekdays, byMonthDayList, byMonthList, bySetPos].join(';');
}

function describeRule({ recurrenceRule: rule, timeZone }: ComposeEventData): unknown {
  if (!rule || !timeZone) return undefined;
  const { count, until } = toWireRule({ rule, ...timeZone });
  return [describeDays(rule), count, until];
}

/** The same parts, without what differs once the service or another form has written them again. */
function describeContent({ eventData, attachments }: EventForm): string[] {
  const { needNotify, alarmMinutesBeforeMeeting: minutes } = eventData;
  const content = {
    ...eventData,
    // Only the days of an all-day event are saved.
    ...(eventData.timeZone && withWorkingHour(eventData, eventData.timeZone)),
    body: toBareText(eventData.body),
    requiredParticipants: sortedEmailKeys(eventData.requiredParticipants),
    optionalParticipants: sortedEmailKeys(eventData.optionalParticipants),
    meetingRooms: sortedEmailKeys(eventData.meetingRooms),
    timeZone: eventData.timeZone?.timeZone,
    recurrenceRule: describeRule(eventData),
    storedReminders: needNotify && minutes,
    alarmMinutesBeforeMeeting: undefined,
  };
  return [
    ...allGroups.map((group) => textOf(content, group)),
    textOf(content, ['organizer', 'sender']),
    attachments.map(describeStoredFile).sort().join(),
  ];
}

const isSame = (one: string[], other: string[]) =>
  one.every((part, index) => part === other[index]);

/** Whether a form still has just what was sent. */
export const isUnchangedSince = (save: EventForm, form: EventForm): boolean =>
  isSame(describeForm(save), describeForm(form));

/** Whether a form has at most another calendar or reminder, which are the user's own. */
export function hasOnlyOwnChanges(opened: EventForm, form: EventForm): boolean {
  const { folderId, needNotify, alarmMinutesBeforeMeeting, storedReminders } = opened.eventData;
  const own = { folderId, needNotify, alarmMinutesBeforeMeeting, storedReminders };
  return isUnchangedSince(opened, { ...form, eventData: { ...form.eventData, ...own } });
}

/** Whether saving a form would tell the participants nothing new. */
export const isSameContent = (save: EventForm, form: EventForm): boolean =>
  isSame(describeContent(save), describeContent(form));

/** Whether the service has an event with all that a save has sent, going by the latest event. */
export function isSaveThere(
  save: UnconfirmedSave,
  detail: CalendarEventDetail,
  opened: OpenedEvent | undefined,
): boolean {
  const { sequence } = save;
  if (sequence !== undefined && (detail.sequence ?? 0) <= sequence) return false;
  if (!opened) return sequence === noSequence;
  const { organizer = opened.eventData.organizer } = detail;
  const latest = {
    eventData: {
      ...opened.eventData,
      ...toEditedFields(detail, opened.userZone),
      organizer: organizer && toEventParticipant(organizer),
    },
    attachments: getComposeAttachmentsOfMail(detail),
  };
  // Others may have invited people before the save, who then went with it.
  const merged = mergeEventChanges({
    edited: save.eventData,
    opened: opened.eventData,
    latest: latest.eventData,
  });
  const [before, now] = [describeForm(opened), describeForm(latest)];
  const [sent, found] = [describeContent({ ...save, eventData: merged }), describeContent(latest)];
  return describeForm(save).every(
    (part, index) =>
      part === before[index] || (now[index] !== before[index] && found[index] === sent[index]),
  );
}

/**
 * The latest values of the fields that both the user and somebody else have changed, each to something
 * else. People are merged one by one.
 */
export function findConflicts({
  edited,
  opened,
  latest,
}: EventVersions): Partial<ComposeEventData> | undefined {
  const describe = (eventData: ComposeEventData) => describeContent({ eventData, attachments: [] });
  const [mine, before, theirs] = [describe(edited), describe(opened), describe(latest)];
  const fields = fieldGroups
    .filter((group, index) => {
      if (textOf(edited, group) === textOf(opened, group)) return false;
      return theirs[index] !== before[index] && theirs[index] !== mine[index];
    })
    .flat();
  if (fields.length === 0) return undefined;
  return Object.fromEntries(fields.map((field) => [field, latest[field]]));
}
