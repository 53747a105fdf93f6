import { focusContainer } from 'corvane-component';
import { EVENT_CLASS, type EventHandler, type SlotInfo } from 'pall-calendar';
import {
  type ReactNode,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { EventCardActions } from '../card/useDefaultEventCardModel.ts';
import type { GridCallbacks, GridSlots } from '../core/coreProps.ts';
import { findOccurrence } from '../model/findOccurrence.ts';
import type { EventInstance, SlotSelection } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { getDraftForSlot, getNextHour } from './getDraftForSlot.ts';
import { useEventFocus } from './useEventFocus.ts';

export interface CalendarMainViewProps extends GridSlots, GridCallbacks, EventCardActions {
  className?: string;
  /** When given, the host handles selections, and the viewer makes no draft. */
  onSelectSlot?(selection: SlotSelection): void;
  /** Renders the form for the draft that a selection makes. `onSave` rejects if saving fails. */
  createEventPopWndRender?(props: {
    draft: EventInstance;
    onSave(fields: { title: string }): Promise<void>;
    onClose(): void;
  }): ReactNode;
  /** Replaces the content of the event card. The popover brings border, background and shadow. */
  eventCardRender?(props: { eventInstance: EventInstance; onClose(): void }): ReactNode;
  onEventCardOpen?(props: { event: EventInstance }): void;
}

export function useMainViewModel({ props }: { props: CalendarMainViewProps }) {
  const { injectApi, appHooks, defaultPageHooks, eventInstanceHook, calendarHook } =
    useSharedModels();
  const { viewMode, selectedDate, event$ } = defaultPageHooks.viewData;
  const { eventInstances, selectedEvent, draft, isLoading } = eventInstanceHook.viewData;
  const { changeSelectedEvent, createDraftEvent, discardDraftEvent, reload } =
    eventInstanceHook.viewMethod;
  const parentRef = useRef<HTMLDivElement>(null);
  const clickedNode = useRef<HTMLElement>(undefined);
  /** What had the focus beside the view when an event was clicked. It keeps it, or gets it back from the card. */
  const outerFocus = useRef<Element>(null);

  const isInView = (element: Element | null = null) =>
    parentRef.current?.contains(element) === true;

  /** An event over several days has several elements: the clicked one is preferred. */
  function findNode(event: Pick<EventInstance, 'id'> | undefined): HTMLElement | undefined {
    if (!event || !parentRef.current) return undefined;
    const cells = parentRef.current.querySelectorAll(`[data-event-id="${CSS.escape(event.id)}"]`);
    const nodes = [...cells].flatMap(
      (cell) => cell.closest<HTMLElement>(`.${EVENT_CLASS}, [data-selected]`) ?? [],
    );
    return nodes.find((node) => node === clickedNode.current) ?? nodes[0];
  }
  const getSelectedNode = () => findNode(selectedEvent);

  const eventFocus = useEventFocus(parentRef, findNode);
  function returnFocusTo(event: Pick<EventInstance, 'id'> | undefined) {
    const node = findNode(event);
    if (node) node.focus({ preventScroll: true });
    else eventFocus.restore();
  }

  // The header of a day leads to the view of that day, and is gone then.
  const shownViewMode = useRef(viewMode);
  useEffect(() => {
    const hasChanged = shownViewMode.current !== viewMode;
    shownViewMode.current = viewMode;
    if (!hasChanged || document.activeElement !== document.body) return;
    focusContainer(parentRef.current);
  }, [viewMode]);

  // What the host showed of the event may have had the focus.
  const lastOpenEventId = useRef<string>(undefined);
  useEffect(() => {
    const closedId = props.openEventId ? undefined : lastOpenEventId.current;
    lastOpenEventId.current = props.openEventId;
    if (!closedId || document.activeElement !== document.body) return;
    returnFocusTo(findOccurrence(eventInstances, closedId));
  });

  function onSelectSlot(slot: Omit<SlotInfo, 'slots'>) {
    const { start, end, action, allDay = false } = slot;
    if (props.onSelectSlot) return props.onSelectSlot({ start, end, isAllDay: allDay, action });
    const record = getDraftForSlot(slot, viewMode);
    if (!record || !props.createEventPopWndRender) return;
    createDraftEvent(record);
    changeSelectedEvent(undefined);
  }

  // Its element may only exist once the events of another range are loaded.
  const [awaitedEvent, setAwaitedEvent] = useState<{ id: string }>();
  // The grid mounts events that are out of sight later, together with this.
  useDeferredValue(awaitedEvent && eventInstances);
  useEffect(() => {
    const node = findNode(findOccurrence(eventInstances, awaitedEvent?.id));
    if (!node) return;
    setAwaitedEvent(undefined);
    node.scrollIntoView({ block: 'nearest' });
  });

  event$.useSubscription((event) => {
    if (event.type === 'viewStateChange') setAwaitedEvent(undefined);
    if (event.type === 'showEvent') setAwaitedEvent(event);
    if (event.type !== 'createEvent') return;
    // A month's draft gets its hour from `getDraftForSlot`.
    const days = { start: selectedDate, end: selectedDate };
    const range =
      viewMode === 'month' && !props.onSelectSlot ? days : getNextHour(selectedDate, selectedDate);
    onSelectSlot({ ...range, action: 'select' });
  });

  const onSelectEvent: EventHandler<EventInstance> = (event, click) => {
    clickedNode.current = click.currentTarget;
    const { activeElement } = document;
    const isOuter = !activeElement?.contains(click.currentTarget) && !isInView(activeElement);
    if (isOuter || !selectedEvent) outerFocus.current = isOuter ? activeElement : null;
    // A click into the text of the last card had moved it there.
    else if (outerFocus.current instanceof HTMLElement) outerFocus.current.focus();
    props.onEventCardOpen?.({ event });
  };

  const shownEvent = useRef(selectedEvent);
  useLayoutEffect(() => {
    shownEvent.current = selectedEvent;
  });

  /** The end of a card's command leaves the card of another event open. */
  function closeCard(event = selectedEvent) {
    if (shownEvent.current && shownEvent.current.id !== event?.id) return;
    const focused = document.activeElement;
    const dialog = focused?.closest('[role="dialog"]');
    // The card, or a question that it has asked. A small window beside the view keeps the focus.
    if (focused === document.body || isInView(dialog) || dialog?.ariaModal === 'true') {
      if (outerFocus.current instanceof HTMLElement) outerFocus.current.focus();
      if (document.activeElement !== outerFocus.current) returnFocusTo(event);
    }
    changeSelectedEvent(undefined);
  }

  async function saveDraft({ title }: { title: string }) {
    if (!draft || !injectApi.events.create) throw new Error('The host does not create events.');
    const { start, end, allDay } = draft;
    await injectApi.events.create({ title, start, end, allDay });
    await reload();
    discardDraftEvent();
  }

  return {
    viewData: {
      viewMode,
      selectedDate,
      selectedEvent,
      draft,
      isLoading,
      parentRef,
      myOpenId: appHooks.viewData.myOpenId,
      navCache: calendarHook.viewData.calendarNavCache,
    },
    viewMethod: {
      onSelectSlot,
      onSelectEvent,
      getSelectedNode,
      getOuterFocus: () => outerFocus.current,
      getDraftNode: () => findNode(draft),
      closeCard,
      saveDraft,
      discardDraft: discardDraftEvent,
    },
  };
}
