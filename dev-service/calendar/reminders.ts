import { type EventInstance, replyOf, wholeEvent } from './StoredEvent.ts';
import { spanOf } from './wallClock.ts';

export function alarmOf({ event: { own }, recurrenceId }: EventInstance): number | null {
  const key = recurrenceId in own.alarms ? recurrenceId : wholeEvent;
  return own.alarms[key] ?? null;
}

function regularTimeOf(instance: EventInstance): number | undefined {
  const minutes = alarmOf(instance);
  const { content, event } = instance;
  const isOff = content.status === 'CANCELLED' || replyOf(instance, event.owner) === 'DECLINED';
  return minutes === null || isOff ? undefined : spanOf(content.time).start - minutes * 60_000;
}

/** When the owner is reminded. Moving an event brings a dismissed reminder back. */
export function notifyTimeOf(instance: EventInstance): number | undefined {
  const dueAt = regularTimeOf(instance);
  const handled = instance.event.own.handled[instance.recurrenceId];
  return handled && handled.dueAt === dueAt ? (handled.notifyTime ?? undefined) : dueAt;
}

/** Snoozes a reminder until a time, or dismisses it. Returns false if the event has none. */
export function handleReminder(instance: EventInstance, notifyTime: number | null): boolean {
  const dueAt = regularTimeOf(instance);
  if (dueAt === undefined) return false;
  instance.event.own.handled[instance.recurrenceId] = { dueAt, notifyTime };
  return true;
}
