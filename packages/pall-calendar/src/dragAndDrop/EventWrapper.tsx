/*
 * Records what a press on an event would do, a move or a resize, before any dragging starts. The
 * press handler only hands the action to the controller; the gesture begins when the controller's
 * `onStart` finds that action. An event that allows neither is rendered without the extra element.
 */
import { type SyntheticEvent, useSyncExternalStore } from 'react';
import type { EventWrapperProps } from '../types.ts';
import { classNames } from '../utils/helpers.ts';
import { useDraggable } from './draggable.ts';
import type { Direction } from './previewRanges.ts';

/**
 * The start edge comes first in each pair, as the grips below expect.
 */
const edges = { time: ['UP', 'DOWN'], date: ['LEFT', 'RIGHT'] } as const;

/** Lets the user grab an event, or its edges, if the event allows it. */
export function EventWrapper<E extends object>(props: EventWrapperProps<E>) {
  const { draggableAccessor, resizableAccessor } = useDraggable<E>();
  const canMove = !!draggableAccessor(props.event);
  const canResize = !!resizableAccessor(props.event);
  if (!canMove && !canResize) return props.children;
  return <Grips {...props} canMove={canMove} canResize={canResize} />;
}

function Grips<E extends object>(
  props: EventWrapperProps<E> & { canMove: boolean; canResize: boolean },
) {
  const { event, type, canMove, canResize, continuesPrior, continuesAfter } = props;
  const { controller } = useDraggable<E>();
  // Compares by identity, so every piece of an event that spans several rows or columns fades
  // together.
  const isDragging = useSyncExternalStore(controller.subscribe, () => controller.isDragging(event));
  const [startEdge, endEdge] = edges[type];

  // A press off the grips has no direction and means a move. If the event can only be resized,
  // such a press records nothing and no drag follows.
  function beginAction({ target }: SyntheticEvent) {
    const edge = target instanceof HTMLElement ? target.dataset.direction : undefined;
    const direction = edges[type].find((candidate) => candidate === edge);
    if (direction || canMove) controller.onBeginAction({ event, direction });
  }
  // A piece that continues beyond its row or column gets no grip on that side, because the event's
  // real edge lies elsewhere.
  const renderGrip = (direction: Direction) => (
    <div className="vsg-addons-dnd-grip" data-direction={direction} />
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button inside is the control.
    <div
      className={classNames('vsg-addons-dnd-event', isDragging && 'vsg-addons-dnd-dragged-event')}
      onMouseDown={beginAction}
      onTouchStart={beginAction}
    >
      {props.children}
      {canResize && !continuesPrior && renderGrip(startEdge)}
      {canResize && !continuesAfter && renderGrip(endEdge)}
    </div>
  );
}
