import { type RefObject, useEffect, useEffectEvent, useState } from 'react';

export type DraggingData = { out: boolean; position: { x: number; y: number } };

const defaultDragThreshold = 8;
/** How far the pointer must leave the tab list, so that a shaky hand doesn't detach a tab. */
const outsideMargin = 24;

/** Follows drags that start on an element of a tab list. Escape cancels one. */
export function useDragAndDropOutsideHandler({
  ref,
  onDropOutside,
  dragThreshold = defaultDragThreshold,
}: {
  ref: RefObject<HTMLElement | null>;
  onDropOutside: () => void;
  dragThreshold?: number;
}): DraggingData | undefined {
  const [dragging, setDragging] = useState<DraggingData>();
  const dropOutside = useEffectEvent(onDropOutside);

  useEffect(() => {
    const element = ref.current;
    if (!element) return;
    let gesture: AbortController | undefined;

    const onPointerDown = (start: PointerEvent) => {
      const isOnButton = start.target instanceof Element && start.target.closest('button');
      if (start.button !== 0 || isOnButton) return;
      const area = (element.closest('[role="tablist"]') ?? element).getBoundingClientRect();
      let current: DraggingData | undefined;

      function onMove({ clientX: x, clientY: y }: PointerEvent) {
        if (!current && Math.hypot(x - start.clientX, y - start.clientY) <= dragThreshold) return;
        const distance = Math.max(area.left - x, x - area.right, area.top - y, y - area.bottom);
        current = { out: distance > outsideMargin, position: { x, y } };
        setDragging(current);
      }
      function end() {
        gesture?.abort();
        setDragging(undefined);
      }
      function onDrop() {
        end();
        if (current?.out) dropOutside();
      }

      gesture?.abort();
      gesture = new AbortController();
      const { signal } = gesture;
      // Capturing keeps the events coming over mail body frames and outside the window.
      element.setPointerCapture(start.pointerId);
      window.addEventListener('pointermove', onMove, { signal });
      window.addEventListener('pointerup', onDrop, { signal });
      window.addEventListener('pointercancel', end, { signal });
      window.addEventListener('keydown', ({ key }) => key === 'Escape' && end(), { signal });
    };

    element.addEventListener('pointerdown', onPointerDown);
    return () => {
      element.removeEventListener('pointerdown', onPointerDown);
      gesture?.abort();
    };
  }, [ref, dragThreshold]);

  return dragging;
}
