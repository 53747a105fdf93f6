import { useReactiveValue } from 'corvane-component';
import type { CalendarEventDetail, CalendarEventDetailValue } from 'corvane-core-sdk';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

export type LoadedEvent = CalendarEventDetailValue & { detail: CalendarEventDetail };

export const isLoadedEvent = (value: CalendarEventDetailValue | undefined): value is LoadedEvent =>
  value?.detail !== undefined;

/** Follows one event, series or occurrence. */
export function useEventDetail(eventId: string | undefined, onDelete?: () => void) {
  const { calendarSDK } = useCoreSDK();
  const model = useMemo(
    () => (eventId ? calendarSDK.getEventDetailRM(eventId) : undefined),
    [calendarSDK, eventId],
  );
  const handleDelete = useEffectEvent(() => (onDelete ? onDelete() : model?.reload()));

  useEffect(() => {
    // A cached model may hold an old failure, or an event that has been deleted since.
    if (model && !model.value.isLoading) model.reload();
    return model?.onEventDelete(handleDelete);
  }, [model]);

  return { value: useReactiveValue(model).value, reload: () => model?.reload() };
}
