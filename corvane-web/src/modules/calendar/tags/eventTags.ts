import type { CalendarEvent, CalendarEventReference, CalendarSDK } from 'corvane-core-sdk';
import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { useCoreSDK, useGrayConfig, useServerAbility } from '#web/hooks/index.ts';

/** Whether the account's events show tag chips, the tag button and tag colours. */
export function useCalendarEventTagEnabled(): boolean {
  const isRolledOut = useGrayConfig().gray_enable_calendar_event_tag === 'true';
  return useServerAbility().convertLegacyEventIdAPI && isRolledOut;
}

/**
 * Returns a function that returns the colour of an event's first tag, or undefined if the event
 * keeps its calendar's colour. The function changes only with the colours of the account's tags.
 */
export function useEventTagColor(): (event: Pick<CalendarEvent, 'tagIds'>) => string | undefined {
  const isEnabled = useCalendarEventTagEnabled();
  const navigationRM = useCoreSDK().mailSDK.getNavigationRM();
  // A string, since the navigation also changes with every new mail.
  const colorsText = useSyncExternalStore(
    useCallback((onChange: () => void) => navigationRM.onUpdate(onChange), [navigationRM]),
    () =>
      JSON.stringify(
        navigationRM.value.tags.flatMap(({ id, color, isSystem }) =>
          isSystem || !color ? [] : [[id, color]],
        ),
      ),
  );
  return useMemo(() => {
    const colors = new Map<string, string>(isEnabled ? JSON.parse(colorsText) : []);
    return ({ tagIds }) => tagIds.flatMap((id) => colors.get(id) ?? [])[0];
  }, [isEnabled, colorsText]);
}

/** Returns a function that stores the event's new tags, for its whole series. */
export function useEventTagsUpdater({
  eventReference,
  tagIds: previousTagIds,
  updateEventTags,
  reportUpdateError,
}: {
  eventReference: CalendarEventReference | undefined;
  tagIds: readonly string[];
  updateEventTags: CalendarSDK['updateEventTags'];
  reportUpdateError: () => void;
}) {
  return useCallback(
    async (tagIds: readonly string[]): Promise<void> => {
      const result =
        eventReference &&
        (await updateEventTags({ eventReference, scope: 'all', previousTagIds, tagIds }));
      if (!result?.isOk()) reportUpdateError();
    },
    [eventReference, previousTagIds, updateEventTags, reportUpdateError],
  );
}
