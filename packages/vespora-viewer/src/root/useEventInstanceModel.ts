/*
 * Fetches events for the month around the selected date and narrows them to the range in view.
 * Changes of the view state arrive through `event$`, update the query and start a load, which
 * skips the request if that month is already fetched. `init` must come first, since it supplies
 * the calendar id. The draft lives beside the loaded events and is merged in only for display.
 */
import { useStableMethods } from 'corvane-component';
import { VersionMutex } from 'corvane-utils';
import { dates } from 'pall-calendar';
import { useMemo, useRef, useState } from 'react';
import { createEventInstance } from '../model/createEventInstance.ts';
import { CalendarViewEventTypeEnum, CalendarViewMode } from '../model/enums.ts';
import type { DraftEvent, EventInstance } from '../model/types.ts';
import type { SharedModelInputs, ViewState } from './rootTypes.ts';
import { getShownRange } from './useDefaultPageModel.ts';

/** The events of the shown month and those in view, the draft and the selected event. */
export function useEventInstanceModel({
  props,
  event$,
  view,
}: SharedModelInputs & { view: ViewState }) {
  const [loaded, setLoaded] = useState<readonly EventInstance[]>([]);
  const [isLoading, setIsLoading] = useState(true);
  const [draft, setDraft] = useState<EventInstance>();
  const [selectedId, setSelectedId] = useState<string>();
  const [version] = useState(() => new VersionMutex());
  // A ref rather than state, because `load` runs in the same call that changes the date, before
  // any render.
  const query = useRef<{
    selectedDate: Date;
    /** Set by `init`; nothing is fetched before. */
    calendarId?: string;
    fetchedRange?: string;
  }>({ selectedDate: new Date() });

  async function load({ force }: { force: boolean }) {
    const { calendarId, fetchedRange } = query.current;
    // The small month beside the view shows which days have events.
    const { start, end } = getShownRange({ ...query.current, viewMode: CalendarViewMode.MONTH });
    // Both ends as milliseconds, so equal ranges compare equal although their dates are new
    // objects.
    const range = `${+start}-${+end}`;
    if (calendarId === undefined || (range === fetchedRange && !force)) return;
    // A forced reload of the same range keeps the present events on screen without a loading
    // state.
    if (range !== fetchedRange) setIsLoading(true);
    // Noted before the request, so a second call for this range doesn't fetch again while the
    // first is under way.
    query.current.fetchedRange = range;
    const ticket = version.update();
    try {
      const instances = await props.injectApi.events.list({ calendarId, start: +start, end: +end });
      // An expired load leaves the loading state to the newer one.
      if (ticket.isExpired() || !instances) return;
      setLoaded(instances);
      // Drops the selection if the event is no longer in the list.
      setSelectedId((selected) => instances.find(({ id }) => id === selected)?.id);
    } catch (error) {
      // The host reports its own failures to the user; the events that we have stay.
      console.error('The calendar events could not be loaded.', error);
      // The range now belongs to a newer load, so an old failure must not clear it.
      if (ticket.isExpired()) return;
      // Forgotten, so that the next unforced load tries this range again.
      query.current.fetchedRange = undefined;
    }
    setIsLoading(false);
  }

  event$.useSubscription((event) => {
    if (event.type !== 'viewStateChange') return;
    // Must precede `load`, which reads the date from the query.
    query.current.selectedDate = event.state.selectedDate;
    setSelectedId(undefined);
    setDraft(undefined);
    void load({ force: false });
  });

  const viewMethod = useStableMethods({
    init(target: { selectedDate: Date; calendarId: string }) {
      // Setting the calendar id is what lets `load` get past its first check.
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

  const monthInstances = useMemo(() => (draft ? [...loaded, draft] : loaded), [loaded, draft]);
  const range = getShownRange(view);
  // Numbers, because the range holds new dates on each render and would defeat the memo below.
  const [start, end] = [+range.start, +range.end];
  // Any overlap counts, so an event that began before the range but reaches into it is kept.
  const eventInstances = useMemo(
    () =>
      monthInstances.filter((event) => +event.start <= end && +dates.lastInstant(event) >= start),
    [monthInstances, start, end],
  );
  // Looked up by id, so after a reload it is the fresh object. The draft isn't searched.
  const selectedEvent = loaded.find(({ id }) => id === selectedId);
  return {
    viewData: { eventInstances, monthInstances, selectedEvent, draft, isLoading },
    viewMethod,
  };
}
