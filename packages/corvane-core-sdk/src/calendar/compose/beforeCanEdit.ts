/*
 * Gathers what an event editor needs before it can open: field values, attachments and the
 * possible organizers. The default sender is resolved first, because the organizer options and the
 * fallback organizer both depend on it. After that a new event gets a body and the user's zone,
 * while an existing one is loaded and mapped to editor fields. A load that fails comes back as an
 * error result that callers have to check.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { CalendarEventMethod, SignatureDefaultType } from 'corvane-interface';
import type { Person } from 'corvane-spec';
import {
  convertPlainTextToHtml,
  dayjs,
  getReactiveValueUntil,
  type SafeTimeZoneInfo,
} from 'corvane-utils';
import type { AttachmentPayload } from '../../mail/compose/attachments/mailAttachment.ts';
import { getComposeAttachmentsOfMail } from '../../mail/compose/attachments/storedAttachments.ts';
import { getNewMailDefaultBody } from '../../mail/compose/body/getNewMailDefaultBody.ts';
import {
  defaultsTimeoutMs,
  resolveDefaultSender,
  resolveSenderSubscription,
  type SenderSubscription,
} from '../../mail/compose/recipients/senders.ts';
import { SendMailType } from '../../mail/compose/sendMailData.ts';
import type { EventDetailDeps } from '../detail/createEventDetailRMAPI.ts';
import { isEventOccurrence } from '../detail/eventReference.ts';
import type { CalendarEventDetail } from '../records.ts';
import { toSafeTimeZone } from '../utils/eventTime.ts';
import {
  type ComposeEventData,
  type ComposeEventOptions,
  toEventParticipant,
} from './composeEventData.ts';

export interface PreparedEvent {
  /**
   * Partial because a new event brings only its body, organizer and zone from here.
   */
  eventData: Partial<ComposeEventData>;
  attachments: readonly AttachmentPayload[];
  organizers: SenderSubscription;
  /** Present when an existing event is edited. */
  saved?: { isMeeting: boolean; isOccurrence: boolean };
}

/**
 * Waits until the reactive model stops loading and then reads it once, so later updates of the
 * model do not reach the caller.
 */
export async function loadEventDetail(
  deps: EventDetailDeps,
  eventId: string,
): Promise<EitherResult<CalendarEventDetail>> {
  const model = deps.getEventDetailRM(eventId);
  await getReactiveValueUntil(model, ({ isLoading }) => !isLoading);
  const { detail, error } = model.value;
  // An error wins even if a detail is present, so possibly outdated data is not edited.
  if (detail && !error) return ok(detail);
  // A model that ends with neither detail nor error still has to give a failure, hence the general
  // code.
  return err(error ?? { code: GlobalErrCode.CALENDAR_EVENT_ACTION_ERR, reason: 'No such event.' });
}

/** The identities that may organize an event: all but those delegated for mail only. */
export function resolveEventOrganizersOptionsSubscription(
  deps: EventDetailDeps,
  withDefaultSender: Person,
): Promise<SenderSubscription> {
  return resolveSenderSubscription(deps, SendMailType.ForwardEvent, withDefaultSender);
}

/** Loads what the editor starts with. */
export async function beforeCanEdit(
  deps: EventDetailDeps,
  { editEvent, initialValue }: ComposeEventOptions,
  userZone: SafeTimeZoneInfo,
): Promise<EitherResult<PreparedEvent>> {
  const sender = await resolveDefaultSender(deps);
  const organizer = { email: sender.email, displayName: sender.name };
  // Not awaited yet, so the options are resolved while the body or the event loads.
  const organizers = resolveEventOrganizersOptionsSubscription(deps, sender);
  if (!editEvent) {
    const body =
      initialValue?.body ??
      (await getNewMailDefaultBody(deps, {
        signatureType: SignatureDefaultType.New,
        resolveSignatureTimeoutMS: defaultsTimeoutMs,
      }));
    return ok({
      eventData: { body, organizer, timeZone: userZone },
      attachments: initialValue?.attachments ?? [],
      organizers: await organizers,
    });
  }

  // The eventId goes first, and primaryId serves only when there is none.
  const loaded = await loadEventDetail(deps, editEvent.eventId ?? editEvent.primaryId);
  // The error result is passed on unchanged, so the caller sees the code and reason of the load.
  if (loaded.isErr()) return loaded;
  const detail = loaded.value;
  return ok({
    eventData: {
      ...toEditedFields(detail, userZone),
      organizer: toEventParticipant(detail.organizer ?? organizer),
    },
    attachments: getComposeAttachmentsOfMail(detail),
    organizers: await organizers,
    saved: { isMeeting: isMeeting(detail), isOccurrence: isEventOccurrence(detail) },
  });
}

/**
 * Any method other than Publish counts as a meeting, also one that is not set.
 */
export const isMeeting = ({ method }: CalendarEventDetail) =>
  method !== CalendarEventMethod.Publish;

/** What the editor's fields show of a saved event. */
export function toEditedFields(detail: CalendarEventDetail, userZone: SafeTimeZoneInfo) {
  const { subject, location, folderId, reminder, body, onlineMeeting } = detail;
  // Without an enabled reminder the key alarmMinutesBeforeMeeting is left out altogether. The
  // stored alarm list is passed along in either case.
  return {
    subject,
    location,
    folderId,
    onlineMeeting,
    ...toEditedTime(detail, userZone),
    body: body.html ? body.content : convertPlainTextToHtml(body.content),
    requiredParticipants: detail.required.map(toEventParticipant),
    optionalParticipants: detail.optional.map(toEventParticipant),
    meetingRooms: detail.meetingRooms.map(toEventParticipant),
    needNotify: reminder.state === 'enabled',
    storedReminders: { alarmList: detail.alarmList },
    ...(reminder.state === 'enabled' && {
      alarmMinutesBeforeMeeting: reminder.minutesBeforeStart,
    }),
  };
}

/**
 * A series is edited in its own zone, since its weekdays and its summer time depend on it. An
 * all-day event keeps its dates.
 */
function toEditedTime(event: CalendarEventDetail, userZone: SafeTimeZoneInfo) {
  const { allDay, recurrenceRule, start: startTimestamp, end: endTimestamp } = event;
  const eventZone = toSafeTimeZone(event.timeZone);
  // With a user in Denver, a single timed event from Sydney is shown in Denver time, but a daily
  // series or an all-day event from Sydney stays in Sydney time.
  const timeZone = recurrenceRule || allDay ? eventZone : userZone;
  const time = { startTimestamp, endTimestamp, allDay };
  // The hours are set in the event's zone, which is also the zone returned for an all-day event,
  // so both agree on the day.
  return { ...withWorkingHour(time, eventZone), recurrenceRule, timeZone };
}

type EventDays = Pick<ComposeEventData, 'startTimestamp' | 'endTimestamp' | 'allDay'>;

/** Switching all-day off should leave a working hour rather than 00:00 to 23:59. */
export function withWorkingHour<Time extends EventDays>(time: Time, zone: SafeTimeZoneInfo): Time {
  if (!time.allDay) return time;
  // Going to the start of the day first clears minutes and seconds. In the given zone, 3 March
  // 00:00 to 4 March 00:00 becomes 3 March 09:00 to 4 March 10:00.
  const toHour = (timestamp: number, hour: number) =>
    dayjs.safeTz(timestamp, zone).startOf('day').set('hour', hour).valueOf();
  // A copy is returned in which allDay is still true; only the hours behind it differ.
  return {
    ...time,
    startTimestamp: toHour(time.startTimestamp, 9),
    endTimestamp: toHour(time.endTimestamp, 10),
  };
}
