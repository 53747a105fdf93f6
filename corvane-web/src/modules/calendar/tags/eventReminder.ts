import type {
  CalendarEvent,
  CalendarEventReference,
  CalendarSDK,
  EventWriteScope,
} from 'corvane-core-sdk';
import {
  CalendarEventMethod,
  CalendarEventStatus,
  CalendarReplyEventActionType,
} from 'corvane-interface';
import { useCallback } from 'react';
import { useServerAbility } from '#web/hooks/index.ts';

/** Whether the server can write this event's reminder. */
export function useEventReminderEditEnabled(
  reference: CalendarEventReference | undefined,
): boolean {
  const { updateEventRemindersAPI, convertLegacyEventIdAPI } = useServerAbility();
  const needsConversion =
    reference?.recurrence && (reference.source === 'legacy' || reference.recurrence.isOccurrence);
  return updateEventRemindersAPI && (convertLegacyEventIdAPI || !needsConversion);
}

export function canEditEventReminder(event: {
  enabled: boolean;
  isCurrent: boolean;
  isCurrentUserOrganizer: boolean;
  eventReference: CalendarEventReference | undefined;
  detail: Pick<CalendarEvent, 'status' | 'method' | 'replyStatus'> | undefined;
}): boolean {
  const { enabled, isCurrent, eventReference, detail } = event;
  if (!enabled || !isCurrent || !eventReference || !detail) return false;
  if (detail.status === CalendarEventStatus.Cancelled) return false;
  return (
    event.isCurrentUserOrganizer ||
    detail.method === CalendarEventMethod.Publish ||
    detail.replyStatus === CalendarReplyEventActionType.Accepted
  );
}

/** Returns a function that stores a reminder, and resolves to undefined after a failure. */
export function useEventReminderUpdater({
  eventReference,
  updateCurrentAfterSeries = false,
  updateEventReminders,
  reportUpdateError,
}: {
  eventReference: CalendarEventReference | undefined;
  updateCurrentAfterSeries?: boolean;
  updateEventReminders: CalendarSDK['updateEventReminders'];
  /** "series" means that the series was saved, but not the occurrence. */
  reportUpdateError: (partialSuccess?: 'series') => void;
}) {
  return useCallback(
    async (minutesBeforeStart: number, scope: EventWriteScope = 'current') => {
      const update = { minutesBeforeStart, scope, updateCurrentAfterSeries };
      const result = eventReference && (await updateEventReminders({ eventReference, ...update }));
      if (result?.isOk()) return result.value;
      if (result?.isErr() && result.value.partialSuccess) reportUpdateError('series');
      else reportUpdateError();
      return undefined;
    },
    [eventReference, updateCurrentAfterSeries, updateEventReminders, reportUpdateError],
  );
}
