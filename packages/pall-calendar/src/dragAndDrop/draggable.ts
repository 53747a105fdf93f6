/*
 * Connects rows, columns and events to the drag controller of the calendar around them. The
 * context carries the controller and the two permission checks. Each area registers itself as a
 * drop target and, separately, subscribes to the preview, so a row that takes no drops can still
 * show its part of one.
 */
import {
  createContext,
  type RefObject,
  use,
  useEffect,
  useEffectEvent,
  useSyncExternalStore,
} from 'react';
import { overlaps } from '../utils/accessors.ts';
import type { DateRange } from '../utils/dates.ts';
import { dragAccessors } from './common.tsx';
import type { DragController, DropArea } from './DragController.ts';

export interface Draggable<E extends object> {
  controller: DragController<E>;
  draggableAccessor(event: E): boolean | undefined;
  resizableAccessor(event: E): boolean | undefined;
}

export const DraggableContext = createContext<Draggable<object> | undefined>(undefined);

/**
 * Throws outside the provider, since without a controller the wrappers could neither register nor
 * subscribe.
 */
export function useDraggable<E extends object>(): Draggable<E> {
  const draggable = use(DraggableContext);
  if (!draggable) throw new Error('Drag wrappers only work inside withDragAndDrop.');
  // A context can't be generic; it belongs to the calendar that renders these events.
  return draggable as Draggable<E>;
}

interface AreaOptions<E> extends Omit<DropArea<E>, 'element'> {
  element: RefObject<Element | null>;
  isEnabled: boolean;
  /** The time that the area shows. */
  range: DateRange;
}

/** Makes a row or column a drop target. Returns the preview while part of it lies in the area. */
export function useDropArea<E extends object>(options: AreaOptions<E>) {
  const { controller } = useDraggable<E>();
  const { type, isAllDay, resourceId, element, isEnabled, range } = options;
  // Reads the options of the latest render, so new callbacks on every render don't remove the area
  // and add it again.
  const latest = useEffectEvent(() => options);

  // The cleanup removes the area, so the controller never measures an element that has left the
  // page.
  useEffect(() => {
    if (!isEnabled || !element.current) return;
    return controller.addArea({
      type,
      isAllDay,
      resourceId,
      element: element.current,
      dateAt: (point) => latest().dateAt(point),
      rangeOf: (event) => latest().rangeOf(event),
      handleMove: (...args) => latest().handleMove(...args),
      handleResize: (...args) => latest().handleResize(...args),
    });
  }, [controller, type, isAllDay, resourceId, element, isEnabled]);

  // The snapshot must return the same object until the preview changes. The controller's own event
  // object does; a copy made here would make React render again and again.
  return useSyncExternalStore(controller.subscribe, () => {
    const { preview } = controller;
    // Matches type and resource instead of the one area under the pointer, so a range across
    // several rows appears in each.
    if (preview?.area.type !== type || preview.area.resourceId !== resourceId) return undefined;
    return overlaps(preview.event, range, dragAccessors) ? preview.event : undefined;
  });
}
