import type { CalendarEventListReactiveModel, CalendarEventListValue } from 'corvane-core-sdk';
import { getItem, setItem } from 'corvane-utils/dom';
import { createCalendarDataReporter, type DiagnosticReporter } from './diagnostics.ts';

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;
/** A reminder that was missed is still shown for this long after the event has started. */
const graceMs = 5 * minuteMs;
/** Timers stand still while the computer sleeps, so no single one waits longer than this. */
const maxWaitMs = 30_000;
/** Common calendar programs offer reminders up to four weeks before an event. */
const watchedDaysAhead = 29;

export interface ReminderCandidate {
  id: string;
  notifyTime: number;
  subject: string;
  fullDisplayWhen?: string;
  start: number;
}

interface MonitorDeps {
  getCalendarEventListRM: () => CalendarEventListReactiveModel;
  report?: DiagnosticReporter;
}

interface SchedulerDeps extends MonitorDeps {
  accountId: string;
}

type OnCandidates = (candidates: ReminderCandidate[]) => void;

function getCandidates({ calendarEvents }: CalendarEventListValue): ReminderCandidate[] {
  return calendarEvents.flatMap(({ detail }) => {
    const { id, notifyTime, subject, start, reminder, clientExtraInfo } = detail;
    if (notifyTime === undefined || reminder.state !== 'enabled') return [];
    return { id, notifyTime, subject, start, fullDisplayWhen: clientExtraInfo.encFullDisplayWhen };
  });
}

/** Reports the events with a reminder at every update that has some. Resolves to a stop function. */
export async function startMonitorCalendarNotificationData(
  { getCalendarEventListRM, report }: MonitorDeps,
  { start, end }: { start: number; end: number },
  onCandidates: OnCandidates,
): Promise<() => void> {
  const model = getCalendarEventListRM();
  const reportData = createCalendarDataReporter(report);
  const unsubscribe = model.onUpdate((value) => {
    reportData(value);
    const candidates = getCandidates(value);
    if (candidates.length > 0) onCandidates(candidates);
  });
  await model.setEventListRange(start, end);
  return unsubscribe;
}

/** Back for reminders snoozed past the end, and ahead for those that other programs set weeks before. */
function getWatchedRange(now: number) {
  const hour = now - (now % hourMs);
  return { start: hour - 24 * hourMs, end: hour + watchedDaysAhead * 24 * hourMs };
}

const getShownKey = (accountId: string) => `shown-calendar-reminders:${accountId}`;

/** What was shown before a restart isn't shown again. */
function readShownReminders(accountId: string): Map<string, number> {
  const stored = getItem(getShownKey(accountId));
  const entries = stored.isOk() ? Object.entries(stored.value ?? {}) : [];
  return new Map(
    entries.filter((entry): entry is [string, number] => typeof entry[1] === 'number'),
  );
}

/** Calls `onDue` once for each reminder time of an account. Resolves to a stop function. */
export async function initCalendarNotification(
  { getCalendarEventListRM, report, accountId }: SchedulerDeps,
  onDue: OnCandidates,
): Promise<() => void> {
  const model = getCalendarEventListRM();
  /** When each reminder that was shown stops being due, after which it can be forgotten. */
  const shown = readShownReminders(accountId);
  const keyOf = ({ id, notifyTime }: ReminderCandidate) => `${notifyTime} ${id}`;
  const expiryOf = ({ start, notifyTime }: ReminderCandidate) =>
    Math.max(start, notifyTime) + graceMs;
  let timer: ReturnType<typeof setTimeout> | undefined;

  // Reads the model itself, since the monitor doesn't tell when the last reminder goes away.
  function check() {
    const now = Date.now();
    for (const [key, expiry] of shown) if (expiry <= now) shown.delete(key);
    const pending = getCandidates(model.value).filter(
      (candidate) => now < expiryOf(candidate) && !shown.has(keyOf(candidate)),
    );
    const due = pending.filter(({ notifyTime }) => notifyTime <= now);
    const waits = pending.map(({ notifyTime }) => notifyTime - now).filter((wait) => wait > 0);
    clearTimeout(timer);
    timer = setTimeout(check, Math.min(maxWaitMs, ...waits));

    for (const candidate of due) {
      shown.set(keyOf(candidate), expiryOf(candidate));
      report?.({ stage: 'due', eventId: candidate.id, notifyTime: candidate.notifyTime });
    }
    if (due.length === 0) return;
    setItem(getShownKey(accountId), Object.fromEntries(shown));
    onDue(due);
  }

  const stopMonitor = await startMonitorCalendarNotificationData(
    { getCalendarEventListRM: () => model, report },
    getWatchedRange(Date.now()),
    check,
  );
  const refresher = setInterval(() => {
    const { start, end } = getWatchedRange(Date.now());
    void model.setEventListRange(start, end);
    if (model.value.error && !model.value.isLoading) model.reload();
  }, maxWaitMs);

  return () => {
    clearTimeout(timer);
    clearInterval(refresher);
    stopMonitor();
    model.deactivate();
  };
}
