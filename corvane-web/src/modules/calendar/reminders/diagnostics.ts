/*
 * Turns what the reminder scheduler sees into single log lines. The data reporter compares each
 * settled value of the event list with the one before and passes the differences to a diagnostic
 * reporter, which keeps the listed fields, adds its own context and hands the text to the given
 * `write`. Failures come back as results, so that logging can't break the scheduler.
 */
import type { CalendarEvent, CalendarEventListValue } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { jsonStringify } from 'corvane-spec';
import { hashCode } from '#web/components/index.ts';
import { LogType, pageTracker } from '#web/service/tracking/index.ts';

/** Only these fields are written, so that the text of an event never reaches a log. */
const diagnosticFields = [
  'stage',
  'reason',
  'count',
  'errorCode',
  'eventId',
  'primaryId',
  'legacyItemId',
  'folderId',
  'timeZone',
  'minutesBeforeStart',
  'notifyTime',
  'start',
  'reminderState',
] as const;

const calendarDiagnosticEvent = 'calendar.reminder.diagnostic';

export type DiagnosticRecord = { stage: string } & Partial<
  Record<(typeof diagnosticFields)[number], string | number | null>
>;

export type DiagnosticReporter = (record: DiagnosticRecord) => EitherResult<undefined>;

/** An event's id can be a readable name that its organiser's program has given it. */
const hideIds = (line: string) =>
  line.replace(
    /"(eventId|primaryId|legacyItemId|folderId|accountId)":"((?:[^"\\]|\\.)*)"/g,
    (_pair, name, id) => `"${name}":"${hashCode(id)}"`,
  );

/**
 * The local console gets the line with its ids, while the tracker gets it with the ids hashed.
 * Equal ids give equal hashes, so the lines of one event can still be matched.
 */
export function writeCalendarDiagnostic(line: string): void {
  console.info(`[CalendarNotification] diagnostic ${line}`);
  const c1 = hideIds(line);
  pageTracker.record({ logKey: calendarDiagnosticEvent, logType: LogType.Other, c1 });
}

/** The reporter never throws. */
export function createCalendarDiagnosticReporter({
  host,
  accountId,
  write,
}: {
  host: string;
  accountId: string;
  write: (line: string) => void;
}): DiagnosticReporter {
  // Tells the lines of one scheduler run from those of another for the same account.
  const schedulerId = `${Date.now()}-${Math.random().toString(36).slice(2)}`;
  let sequence = 0;
  return (record) => {
    // Counts before anything can fail, so a line that couldn't be written leaves a gap in the
    // sequence.
    sequence++;
    try {
      const fields = Object.fromEntries(diagnosticFields.map((name) => [name, record[name]]));
      const context = { schedulerId, sequence, host, accountId, clientTime: Date.now() };
      const line = jsonStringify({ ...fields, ...context });
      if (line.isErr()) return line;
      write(line.value ?? '');
      return ok();
    } catch (cause) {
      const code = GlobalErrCode.CALENDAR_NOTIFICATION_DIAGNOSTIC_FAILED;
      return err({ code, reason: 'Calendar diagnostic transport failed', cause });
    }
  };
}

function getFacts(event: CalendarEvent): DiagnosticRecord {
  const { id, primaryId, legacyItemId, folderId, start, reminder, notifyTime = null } = event;
  return {
    stage: 'event_data',
    eventId: id,
    primaryId,
    legacyItemId,
    folderId,
    notifyTime,
    start,
    timeZone: event.timeZone.timeZoneId,
    minutesBeforeStart: reminder.state === 'enabled' ? reminder.minutesBeforeStart : undefined,
    reminderState: reminder.state,
  };
}

/** Returns a function that reports how a value of the event list differs from the previous one. */
export function createCalendarDataReporter(report: DiagnosticReporter | undefined) {
  // Both hold serialized text, because each update builds new objects that could not be compared
  // by identity.
  let lastSummary: string | undefined;
  let lastFacts = new Map<string, string | undefined>();

  return ({ isLoading, error, calendarEvents }: CalendarEventListValue): void => {
    // A list that is still loading isn't compared, so that events it lacks for the moment aren't
    // reported as removed. An error is reported even during loading.
    if (!report || (isLoading && !error)) return;
    const reason = error ? 'failed' : 'loaded';
    const summary = { stage: 'data', count: calendarEvents.length, reason, errorCode: error?.code };
    const summaryText = jsonStringify(summary);
    if (summaryText.isErr()) return;
    if (summaryText.value !== lastSummary) report(summary);
    lastSummary = summaryText.value;

    const facts: typeof lastFacts = new Map();
    for (const { detail } of calendarEvents) {
      const record = getFacts(detail);
      const text = jsonStringify(record);
      // Leaves `lastFacts` as it was, so the next value is compared with the last list that was
      // processed to its end.
      if (text.isErr()) return;
      facts.set(detail.id, text.value);
      if (text.value !== lastFacts.get(detail.id)) report(record);
    }
    for (const eventId of lastFacts.keys()) {
      if (!facts.has(eventId))
        report({ stage: 'event_data', eventId, reason: 'removed_from_list' });
    }
    lastFacts = facts;
  };
}
