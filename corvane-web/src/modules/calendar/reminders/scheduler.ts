import type { CalendarEventListReactiveModel, CalendarEventListValue } from 'corvane-core-sdk';
import { NOTIFY_DELAY_TIME } from '../useCalendarReminderDelay.ts';
import { createCalendarDataReporter, type DiagnosticReporter } from './diagnostics.ts';
import { readReminderTimes, writeReminderTimes } from './reminderTimes.ts';

const minuteMs = 60_000;
const hourMs = 60 * minuteMs;
/** A reminder that was missed is still shown until the event ends, but for no less than this … */
const minGraceMs = 5 * minuteMs;
/** … and no more than this after the event has started, or on the first day if it lasts all day. */
const maxGraceMs = 30 * minuteMs;
const maxAllDayGraceMs = 24 * hourMs;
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
  end: number;
  allDay: boolean;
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
    const { id, notifyTime, subject, start, end, allDay, reminder, clientExtraInfo } = detail;
    if (notifyTime === undefined || reminder.state !== 'enabled') return [];
    const fullDisplayWhen = clientExtraInfo.encFullDisplayWhen;
    return { id, notifyTime, subject, start, end, allDay, fullDisplayWhen };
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

/**
 * Snoozes here what the user has snoozed, for as long as the service doesn't know: the connection may
 * have been gone.
 */
function applySnoozes(candidates: ReminderCandidate[], accountId: string): ReminderCandidate[] {
  const snoozed = readReminderTimes('snoozed', accountId);
  return candidates.map((candidate) => {
    const snoozedAt = snoozed.get(candidate.id);
    if (snoozedAt === undefined || candidate.notifyTime > snoozedAt) return candidate;
    return { ...candidate, notifyTime: snoozedAt + NOTIFY_DELAY_TIME * minuteMs };
  });
}

/** Calls `onDue` once for each reminder time of an account. Resolves to a stop function. */
export async function initCalendarNotification(
  { getCalendarEventListRM, report, accountId }: SchedulerDeps,
  onDue: OnCandidates,
): Promise<() => void> {
  const model = getCalendarEventListRM();
  /** What was shown before a restart isn't shown again. Each is forgotten once it can't be due. */
  const shown = readReminderTimes('shown', accountId);
  const keyOf = ({ id, notifyTime }: ReminderCandidate) => `${notifyTime} ${id}`;
  const graceStartOf = ({ start, notifyTime }: ReminderCandidate) => Math.max(start, notifyTime);
  const graceEndOf = (candidate: ReminderCandidate) =>
    graceStartOf(candidate) + (candidate.allDay ? maxAllDayGraceMs : maxGraceMs);
  function isOver(candidate: ReminderCandidate, now: number) {
    const lateness = now - graceStartOf(candidate);
    return now >= graceEndOf(candidate) || (lateness >= minGraceMs && now >= candidate.end);
  }
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** When the list was loaded before the load that is being checked. 0 after a start. */
  let lastLoad = 0;

  /** An all-day event that is set or changed during its day needs no reminder any more. */
  function isAwaited(candidate: ReminderCandidate, now: number) {
    return now < graceStartOf(candidate) + maxGraceMs || candidate.notifyTime > lastLoad;
  }

  // Reads the model itself, since the monitor doesn't tell when the last reminder goes away.
  function check() {
    const now = Date.now();
    for (const [key, expiry] of shown) if (expiry <= now) shown.delete(key);
    const pending = applySnoozes(getCandidates(model.value), accountId).filter(
      (candidate) => !isOver(candidate, now) && !shown.has(keyOf(candidate)),
    );
    const due = pending.filter(({ notifyTime }) => notifyTime <= now);
    const waits = pending.map(({ notifyTime }) => notifyTime - now).filter((wait) => wait > 0);
    clearTimeout(timer);
    timer = setTimeout(check, Math.min(maxWaitMs, ...waits));

    if (due.length === 0) return;
    for (const candidate of due) shown.set(keyOf(candidate), graceEndOf(candidate));
    writeReminderTimes('shown', accountId, shown);
    const awaited = due.filter((candidate) => isAwaited(candidate, now));
    for (const { id, notifyTime } of awaited) report?.({ stage: 'due', eventId: id, notifyTime });
    if (awaited.length > 0) onDue(awaited);
  }

  const monitor = startMonitorCalendarNotificationData(
    { getCalendarEventListRM: () => model, report },
    getWatchedRange(Date.now()),
    check,
  );
  let isLoaded = !model.value.isLoading;
  // Follows the monitor, so that `check` still knows the load before.
  const stopFollowing = model.onUpdate(({ isLoading, error }) => {
    const wasLoaded = isLoaded;
    isLoaded = !isLoading && !error;
    if (isLoaded && !wasLoaded) lastLoad = Date.now();
  });
  const stopMonitor = await monitor;
  const refresher = setInterval(() => {
    const { start, end } = getWatchedRange(Date.now());
    void model.setEventListRange(start, end);
  }, maxWaitMs);

  return () => {
    clearTimeout(timer);
    clearInterval(refresher);
    stopMonitor();
    stopFollowing();
    model.deactivate();
  };
}
