/*
 * Wraps a calendar so that its events can be moved and resized. Event wrappers record the pressed
 * event in a controller, a `Selection` on the root turns pointer movement into calls to that
 * controller, and the drop areas compute and show the preview. On release the owner's callback
 * gets the new range; the owner must update the event itself, since only a copy was changed.
 */
import { type ComponentType, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import type { CalendarProps } from '../Calendar.tsx';
import { Selection } from '../selection/Selection.ts';
import { type Accessor, wrapAccessor } from '../utils/accessors.ts';
import type { DateRange } from '../utils/dates.ts';
import { mergeComponents } from './common.tsx';
import { type DragAction, DragController } from './DragController.ts';
import { DragRoot } from './DragRoot.ts';
import { DraggableContext } from './draggable.ts';
import { EventContainerWrapper } from './EventContainerWrapper.tsx';
import { EventWrapper } from './EventWrapper.tsx';
import { mergeAction } from './mergeAction.ts';
import { WeekWrapper } from './WeekWrapper.tsx';

export interface EventChange<E> extends DateRange {
  eventInstance: E;
  isAllDay: { droppedOnAllDaySlot: boolean };
  resourceId?: unknown;
}

export interface DragAndDropProps<E> extends CalendarProps<E> {
  resizable?: boolean;
  /** Without these, every event can be moved and resized. */
  draggableAccessor?: Accessor<E, boolean>;
  resizableAccessor?: Accessor<E, boolean>;
  onDragStart?(action: DragAction<E>): void;
  onEventDrop?(change: EventChange<E>): void;
  onEventResize?(change: EventChange<E>): void;
}

const always = () => true;
const never = () => false;

/** A drag that ends on the event that it moved must not open it. */
function swallowNextClick() {
  // Stops the click in the capture phase, before it reaches the event. The timeout removes the
  // listener if no click follows, so that a later, real click isn't lost.
  const swallow = (click: Event) => click.stopPropagation();
  addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => removeEventListener('click', swallow, { capture: true }));
}

/** Adds moving and resizing of events to a calendar. */
export function withDragAndDrop<E extends object>(Calendar: ComponentType<CalendarProps<E>>) {
  // Each call creates a new component type. Call it outside of rendering, or React would remount
  // the calendar and lose its state each time.
  return function DragAndDropCalendar({
    selectable,
    resizable = false,
    draggableAccessor = always,
    resizableAccessor = always,
    onDragStart,
    onEventDrop,
    onEventResize,
    ...props
  }: DragAndDropProps<E>) {
    const root = useRef<HTMLDivElement>(null);
    const [controller] = useState(() => new DragController<E>());
    // Lets the effect below use the latest handlers without depending on them. As dependencies,
    // new functions from the owner would rebuild the engine and cancel a running drag.
    const handlers = useEffectEvent(() => ({ onDragStart, onEventDrop, onEventResize }));
    const { longPressThreshold } = props;

    useEffect(() => {
      function finish() {
        // Ends the gesture but leaves the preview in place. The result is undefined if the event
        // would stay where it was, and then the owner is not called.
        const result = controller.onEnd();
        swallowNextClick();
        // The preview stays until the owner has been told, so the event doesn't flash back.
        mergeAction(undefined, () => controller.reset());
        if (!result) return;
        // Queued after the reset but delivered before it, because a call with an action goes first
        // in its batch. A direction on the gesture tells a resize from a move.
        mergeAction(result, ({ gesture, preview: { event, area } }) =>
          handlers()[gesture.direction ? 'onEventResize' : 'onEventDrop']?.({
            eventInstance: gesture.event,
            start: event.start,
            end: event.end,
            isAllDay: { droppedOnAllDaySlot: area.isAllDay },
            resourceId: area.resourceId,
          }),
        );
      }
      const reset = () => controller.reset();
      const engine = new Selection(() => root.current, { longPressThreshold });
      engine.on({
        // False if the press hit no event that can be dragged.
        beforeSelect: (press) => controller.onStart(press),
        selecting(point) {
          const action = controller.dragAndDropAction;
          // Must come before `onSelect`, which sets the first preview; afterwards the start of the
          // drag could no longer be told from its continuation.
          if (action && !controller.preview) handlers().onDragStart?.(action);
          controller.onSelect(point);
        },
        select: finish,
        click: reset,
        doubleClick: reset,
        reset,
      });
      // Resetting as well keeps a half-finished drag from leaving its preview on screen.
      return () => {
        engine.teardown();
        reset();
      };
    }, [controller, longPressThreshold]);

    const draggable = useMemo(
      () => ({
        controller,
        draggableAccessor: wrapAccessor(draggableAccessor),
        resizableAccessor: resizable ? wrapAccessor(resizableAccessor) : never,
      }),
      [controller, draggableAccessor, resizable, resizableAccessor],
    );
    // Merging builds a new component around each wrapper of the owner. Without the memo, every
    // render would remount the events inside, so the owner should pass a stable `components`
    // object.
    const components = useMemo(
      () =>
        mergeComponents<E>(props.components, {
          eventWrapper: EventWrapper,
          eventContainerWrapper: EventContainerWrapper,
          weekWrapper: WeekWrapper,
        }),
      [props.components],
    );
    // Runs in the capture phase, before an event wrapper records its action. A press on empty
    // space thus leaves no action from an earlier press that could start a drag.
    const clearAction = () => controller.onBeginAction(undefined);

    return (
      <DraggableContext value={draggable}>
        <DragRoot ref={root} onMouseDownCapture={clearAction} onTouchStartCapture={clearAction}>
          <Calendar {...props} components={components} selectable={selectable && 'ignoreEvents'} />
        </DragRoot>
      </DraggableContext>
    );
  };
}
