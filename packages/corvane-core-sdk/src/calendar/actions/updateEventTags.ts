import { type EitherResult, ok } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import { withoutValue } from '../../base/withoutValue.ts';
import type { CalendarDeps, EventTagUpdateState } from '../calendarDeps.ts';
import { type CalendarEventReference, getSeriesKey } from '../detail/eventReference.ts';
import { convertGatewayEventIdentity } from './gatewayIdentity.ts';
import type { EventWriteScope } from './updateEventReminders.ts';

export interface EventTagUpdate {
  eventReference: CalendarEventReference;
  previousTagIds: readonly string[];
  tagIds: readonly string[];
  /** Ignored: tags always belong to the whole series. */
  scope?: EventWriteScope;
}

export function getEventTagUpdateState(
  states: Map<string, EventTagUpdateState>,
  key: string,
  previousTagIds: readonly string[],
): EventTagUpdateState {
  const state = states.get(key) ?? {
    generation: 0,
    latestTagIds: previousTagIds,
    confirmedTagIds: previousTagIds,
    tail: Promise.resolve(),
  };
  states.set(key, state);
  return state;
}

/** Shows the tags at once, and restores the confirmed ones if the newest write fails. */
export async function updateEventTags(
  { requestClient, globalEventBus, eventTagUpdateStates: states }: CalendarDeps,
  { eventReference, previousTagIds, tagIds }: EventTagUpdate,
): Promise<EitherResult<undefined>> {
  const eventId = eventReference.detailKey;
  const primaryEventId = eventReference.recurrence?.primaryId;
  const key = getSeriesKey(eventReference);
  const state = getEventTagUpdateState(states, key, previousTagIds);
  const generation = ++state.generation;
  const isNewest = () => state.generation === generation;
  const show = (tagIds: readonly string[]) => {
    state.latestTagIds = tagIds;
    globalEventBus.emit('CalendarEventTagsPartialUpdate', { eventId, primaryEventId, tagIds });
  };

  const previous = state.tail;
  const { promise: tail, resolve: release } = Promise.withResolvers<void>();
  state.tail = tail;
  try {
    show(tagIds);
    await previous;
    const request = { requestClient, eventReference, tagIds };
    const { result, calendarId } = await requestUpdateEventTags(request);
    if (result.isOk()) {
      state.confirmedTagIds = tagIds;
      state.confirmedCalendarId = calendarId;
    } else if (isNewest()) {
      show(state.confirmedTagIds);
    }
    if (isNewest() && state.confirmedCalendarId) {
      globalEventBus.emit('CalendarEventUpdate', {
        affectedFolderIds: [state.confirmedCalendarId],
        updateEventIds: [eventId],
        ...(primaryEventId && { updatePrimaryEventIds: [primaryEventId] }),
      });
    }
    return result;
  } finally {
    release();
    if (isNewest()) states.delete(key);
  }
}

export async function requestUpdateEventTags({
  requestClient,
  eventReference: reference,
  tagIds,
}: Pick<EventTagUpdate, 'eventReference' | 'tagIds'> & { requestClient: RequestClient }): Promise<{
  result: EitherResult<undefined>;
  calendarId?: string;
}> {
  const { source, calendarId, detailKey: legacyEventId } = reference;
  const identity =
    source === 'mms' && calendarId
      ? ok({ calendarId, eventId: getSeriesKey(reference) })
      : await convertGatewayEventIdentity({ requestClient, reference, legacyEventId });
  if (identity.isErr()) return { result: identity };
  const parameters = { ...identity.value, tagIds };
  const response = await requestClient.request('CalendarUpdateEventTags', parameters);
  return { result: withoutValue(response), calendarId: identity.value.calendarId };
}
