import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import type { CalendarDeps } from '../calendarDeps.ts';
import { type CalendarEventReference, getSeriesKey } from '../detail/eventReference.ts';
import { announceEventUpdate } from './announceEventUpdate.ts';
import { convertGatewayEventIdentity, type GatewayEventIdentity } from './gatewayIdentity.ts';

export type EventWriteScope = 'current' | 'all';

export interface EventReminderUpdate {
  eventReference: CalendarEventReference;
  minutesBeforeStart: number;
  scope?: EventWriteScope;
  /** An occurrence may have a reminder of its own, which a write to the series doesn't reach. */
  updateCurrentAfterSeries?: boolean;
}

export type EventReminderError = BasicError & { partialSuccess?: 'series' };

/** The writes of one series run in the order of the calls. */
export async function updateEventReminders(
  deps: CalendarDeps,
  update: EventReminderUpdate,
): Promise<EitherResult<GatewayEventIdentity, EventReminderError>> {
  const { eventReference, scope = 'current', updateCurrentAfterSeries = false } = update;
  const tails = deps.eventReminderUpdateTails;
  const key = getSeriesKey(eventReference);
  const previous = tails.get(key);
  const { promise: tail, resolve: release } = Promise.withResolvers<void>();
  tails.set(key, tail);
  try {
    await previous;
    const result = await writeReminder(deps, update, scope);
    const isOccurrence = eventReference.recurrence?.isOccurrence;
    if (result.isOk() && updateCurrentAfterSeries && scope === 'all' && isOccurrence) {
      const followUp = await writeReminder(deps, update, 'current');
      if (followUp.isErr()) return err({ ...followUp.value, partialSuccess: 'series' as const });
    }
    return result;
  } finally {
    release();
    if (tails.get(key) === tail) tails.delete(key);
  }
}

export async function resolveReminderEventIdentity({
  scope,
  ...target
}: {
  requestClient: RequestClient;
  reference: CalendarEventReference;
  scope: EventWriteScope;
}): Promise<EitherResult<GatewayEventIdentity>> {
  const { source, calendarId, recurrence, detailKey } = target.reference;
  const seriesId = getSeriesKey(target.reference);
  if (source === 'mms' && calendarId && !recurrence?.isOccurrence) {
    return ok({ calendarId, eventId: seriesId });
  }
  const legacyEventId = scope === 'all' ? seriesId : detailKey;
  return convertGatewayEventIdentity({ ...target, legacyEventId });
}

async function writeReminder(
  deps: CalendarDeps,
  { eventReference: reference, minutesBeforeStart }: EventReminderUpdate,
  scope: EventWriteScope,
): Promise<EitherResult<GatewayEventIdentity>> {
  const { requestClient } = deps;
  const identity = await resolveReminderEventIdentity({ requestClient, reference, scope });
  if (identity.isErr()) return identity;
  const response = await requestClient.request('CalendarUpdateEventReminders', {
    ...identity.value,
    minutesBeforeStart,
  });
  if (response.isErr()) return response;
  const { recurrence, detailKey } = reference;
  const isSeries = recurrence && (scope === 'all' || !recurrence.isOccurrence);
  const target = isSeries ? { primaryId: recurrence.primaryId } : { eventId: detailKey };
  announceEventUpdate(deps, target, [identity.value.calendarId]);
  return identity;
}
