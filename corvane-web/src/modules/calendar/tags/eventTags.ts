import type { CalendarEventReference, CalendarSDK } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { useGrayConfig, useServerAbility } from '#web/hooks/index.ts';

/** Whether the account's events show tag chips, the tag button and tag colours. */
export function useCalendarEventTagEnabled(): boolean {
  const isRolledOut = useGrayConfig().gray_enable_calendar_event_tag === 'true';
  return useServerAbility().convertLegacyEventIdAPI && isRolledOut;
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
