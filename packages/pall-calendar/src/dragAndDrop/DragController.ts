import { distanceToBox, getBoundsForNode, type Point, pointInBox } from '../selection/geometry.ts';
import type { DateRange } from '../utils/dates.ts';
import type { Direction } from './previewRanges.ts';

export interface DragAction<E> {
  event: E;
  /** Set for a resize. */
  direction?: Direction;
}

/** An action whose pointer is down in an area. */
export interface Gesture<E> extends DragAction<E> {
  origin: DropArea<E>;
  /** The day or time slot by which the event is held. */
  grabbedAt: Date;
}

/** A date row or a time column. */
export interface DropArea<E> {
  type: 'date' | 'time';
  isAllDay: boolean;
  resourceId: unknown;
  element: Element;
  dateAt(point: Point): Date;
  rangeOf(event: E): DateRange;
  handleMove(gesture: Gesture<E>, point: Point): DateRange;
  handleResize(event: E, direction: Direction, point: Point): DateRange | undefined;
}

export interface Preview<E> {
  /** A copy of the event with the range that a drop would give it. */
  event: E & DateRange;
  area: DropArea<E>;
}

function nearestArea<E>(areas: DropArea<E>[], point: Point): DropArea<E> | undefined {
  const boxes = areas.map((area) => ({ area, box: getBoundsForNode(area.element) }));
  const nearest =
    boxes.find(({ box }) => pointInBox(box, point)) ??
    boxes.sort((a, b) => distanceToBox(a.box, point) - distanceToBox(b.box, point))[0];
  return nearest?.area;
}

/**
 * Holds the running action. Only the area under the pointer computes the preview; all areas render
 * their part of that one range, and the drop reports it. The owner's event is never changed.
 */
export class DragController<E extends object> {
  dragAndDropAction: DragAction<E> | undefined;
  preview: Preview<E> | undefined;
  #gesture: Gesture<E> | undefined;
  readonly #areas = new Set<DropArea<E>>();
  readonly #listeners = new Set<() => void>();

  subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /** Returns a function that removes the area. */
  addArea(area: DropArea<E>): () => void {
    this.#areas.add(area);
    return () => void this.#areas.delete(area);
  }

  onBeginAction(action: DragAction<E> | undefined): void {
    this.dragAndDropAction = action;
  }

  /** Returns whether the press grabbed an event. */
  onStart(point: Point): boolean {
    const action = this.dragAndDropAction;
    const origin = action && this.#areaAt(point);
    this.#gesture = origin && { ...action, origin, grabbedAt: origin.dateAt(point) };
    return this.#gesture !== undefined;
  }

  onSelect(point: Point): void {
    const gesture = this.#gesture;
    if (!gesture) return;
    const { event, direction, origin } = gesture;
    const area = direction ? this.#resizeAreaAt(origin, point) : this.#areaAt(point);
    if (!area) return;
    if (Reflect.get(event, 'interaction') === false) {
      this.#update(event, origin.rangeOf(event), origin);
      return;
    }
    const range = direction
      ? area.handleResize(event, direction, point)
      : area.handleMove(gesture, point);
    if (range) this.#update(event, range, area);
  }

  /** Ends the gesture and returns it with its preview, unless that leaves the event where it is. */
  onEnd(): { gesture: Gesture<E>; preview: Preview<E> } | undefined {
    const { preview } = this;
    const gesture = this.#gesture;
    this.#gesture = undefined;
    if (!gesture || !preview) return undefined;
    const { origin, event } = gesture;
    return isSamePlace(preview, origin.rangeOf(event), origin) ? undefined : { gesture, preview };
  }

  reset(): void {
    this.#gesture = undefined;
    this.#setPreview(undefined);
  }

  isDragging(event: object): boolean {
    return this.preview !== undefined && this.dragAndDropAction?.event === event;
  }

  #areaAt(point: Point): DropArea<E> | undefined {
    const { date: rows = [], time: columns = [] } = Object.groupBy(this.#areas, ({ type }) => type);
    // Scrolled columns reach up behind the all-day row.
    const isOverRows = rows.some(({ element }) => {
      const visible = element.closest('.vsg-allday-scroller') ?? element;
      return point.y < getBoundsForNode(visible).bottom;
    });
    return nearestArea(isOverRows || columns.length === 0 ? rows : columns, point);
  }

  /** A resize stays in its column, or moves from row to row. */
  #resizeAreaAt(origin: DropArea<E>, point: Point): DropArea<E> | undefined {
    if (origin.type === 'time') return origin;
    const rows = [...this.#areas].filter(
      ({ type, resourceId }) => type === 'date' && resourceId === origin.resourceId,
    );
    return nearestArea(rows, point);
  }

  #update(event: E, range: DateRange, area: DropArea<E>): void {
    if (this.preview && isSamePlace(this.preview, range, area)) return;
    this.#setPreview({ event: { ...event, ...range, __isPreview: true }, area });
  }

  #setPreview(preview: Preview<E> | undefined): void {
    this.preview = preview;
    for (const listener of this.#listeners) listener();
  }
}

function isSamePlace<E>(preview: Preview<E>, range: DateRange, area: DropArea<E>): boolean {
  return (
    +preview.event.start === +range.start &&
    +preview.event.end === +range.end &&
    preview.area.type === area.type &&
    preview.area.resourceId === area.resourceId
  );
}
