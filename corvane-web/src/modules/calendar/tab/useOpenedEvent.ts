import { useReactiveValue } from 'corvane-component';
import { useEffect, useMemo, useRef } from 'react';
import type { CalendarViewerHandle } from 'vespora-viewer';
import { useCoreSDK, useTimeZone } from '#web/hooks/index.ts';
import { watchUser } from '#web/utils/index.ts';
import type { CalendarTabState } from '../calendarTabConfig.ts';
import { getShownSpan } from './gridTime.ts';

/**
 * Shows an event in the grid that was opened from elsewhere, such as a reminder or a mail. Returns a
 * function to call before opening one that is already in view.
 */
export function useOpenedEvent(
  tabState: CalendarTabState,
  showEvent: CalendarViewerHandle['showEvent'],
) {
  const { calendarSDK } = useCoreSDK();
  const timeZone = useTimeZone();
  const { eventId } = tabState;
  const model = useMemo(
    () => (eventId ? calendarSDK.getEventDetailRM(eventId) : undefined),
    [calendarSDK, eventId],
  );
  const { value } = useReactiveValue(model);
  // Without a model, the last value stays.
  const detail = model && value?.detail;
  const start = detail && getShownSpan(detail, timeZone).start;
  const isInView = useRef(false);
  const isAwaited = useRef((): boolean => true);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening makes a new state.
  useEffect(() => {
    isAwaited.current = watchUser();
  }, [tabState]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: opening the same event again makes a new state.
  useEffect(() => {
    if (!eventId || start === undefined) return;
    // Its card would come up over what the user does by now.
    if (!isInView.current && isAwaited.current())
      showEvent({ id: eventId, start: new Date(start) });
    isInView.current = false;
  }, [tabState, start]);

  return () => {
    isInView.current = true;
  };
}
