import { useStableMethods } from 'corvane-component';
import { VersionMutex } from 'corvane-utils';
import { useMemo, useRef, useState } from 'react';
import { createEventInstance } from '../model/createEventInstance.ts';
import { CalendarViewEventTypeEnum, CalendarViewMode } from '../model/enums.ts';
import type { DraftEvent, EventInstance } from '../model/types.ts';
import type { SharedModelInputs } from './rootTypes.ts';
import { getLoadedRange } from './useDefaultPageModel.ts';

/** The events of the shown range, the draft and the selected event. */
export function useEventInstanceModel({ props, event$ }: SharedModelInputs) {
  const [loaded, setLoaded] = useState<readonly EventInstance[]>([]);
  const [isLoading, setIsLoading] = useState(true);
  const [draft, setDraft] = useState<EventInstance>();
  const [selectedId, setSelectedId] = useState<string>();
  const [version] = useState(() => new VersionMutex());
  const query = useRef<{
    selectedDate: Date;
    viewMode: CalendarViewMode;
    /** Set by `init`; nothing is fetched before. */
    calendarId?: string;
    fetchedRange?: string;
  }>({ selectedDate: new Date(), viewMode: CalendarViewMode.MONTH });

  async function load({ force }: { force: boolean }) {
    const { calendarId, fetchedRange } = query.current;
    const { start, end } = getLoadedRange(query.current);
    const range = `${+start}-${+end}`;
    if (calendarId === undefined || (range === fetchedRange && !force)) return;
    if (range !== fetchedRange) setIsLoading(true);
    query.current.fetchedRange = range;
    const ticket = version.update();
    try {
      const instances = await props.injectApi.events.list({ calendarId, start: +start, end: +end });
      if (ticket.isExpired() || !instances) return;
      setLoaded(instances);
      setSelectedId((selected) => instances.find(({ id }) => id === selected)?.id);
    } catch (error) {
      // The host reports its own failures to the user; the events that we have stay.
      console.error('The calendar events could not be loaded.', error);
      if (ticket.isExpired()) return;
      query.current.fetchedRange = undefined;
    }
    setIsLoading(false);
  }

  event$.useSubscription((event) => {
    if (event.type !== 'viewStateChange') return;
    Object.assign(query.current, event.state);
    setSelectedId(undefined);
    setDraft(undefined);
    void load({ force: false });
  });

  const viewMethod = useStableMethods({
    init(target: { selectedDate: Date; calendarId: string }) {
      Object.assign(query.current, target);
      return load({ force: true });
    },
    reload: () => load({ force: true }),
    /** Fetches only if the shown range is no longer the loaded one. */
    followRange: () => load({ force: false }),
    createDraftEvent({ start, end, isAllDay: allDay }: DraftEvent) {
      const eventType = CalendarViewEventTypeEnum.DRAFT;
      setDraft(createEventInstance({ id: 'draft', eventType, start, end, allDay }));
    },
    discardDraftEvent: () => setDraft(undefined),
    changeSelectedEvent: (event: EventInstance | undefined) => setSelectedId(event?.id),
  });

  const eventInstances = useMemo(() => (draft ? [...loaded, draft] : loaded), [loaded, draft]);
  const selectedEvent = loaded.find(({ id }) => id === selectedId);
  return { viewData: { eventInstances, selectedEvent, draft, isLoading }, viewMethod };
}
