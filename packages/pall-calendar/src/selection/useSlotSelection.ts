/*
 * Translates the gestures of a `Selection` engine from page points into slot indexes of one area.
 * An effect owns the engine and keeps the state of the gesture in local variables: `beforeSelect`
 * sets the anchor, `selecting` stretches the span from there to the pointer, and every ending goes
 * through `finish`. Only the visible span is React state, so a render happens just when that
 * changes.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { Selectable, SlotAction } from '../types.ts';
import { getNodeFromPoint, isEvent, type Point } from './geometry.ts';
import { type PressData, Selection } from './Selection.ts';

/** Slot indexes, both included. */
export interface SlotSpan {
  first: number;
  last: number;
}

interface SlotSelectionOptions {
  container(): Element | null;
  selectable: Selectable | undefined;
  longPressThreshold: number | undefined;
  slotCount: number;
  /** The slot at a point: -1 if the point lies before this area, `slotCount` if after it. */
  slotAt(point: Point): number;
  /** Holds the engine while it lives, so that the owner can cancel its gesture. */
  engines?: Set<Selection>;
  onSelect(span: SlotSpan, action: SlotAction): void;
  onSelectStart?(): void;
  onSelectEnd?(): void;
}

/** Lets the user select slots of one area. Returns the slots under the gesture in progress. */
export function useSlotSelection(options: SlotSelectionOptions): SlotSpan | undefined {
  const { selectable, longPressThreshold, engines } = options;
  const [shown, setShown] = useState<SlotSpan>();
  // Lets the handlers read the options of the latest render without making them dependencies,
  // which would rebuild the engine and drop a gesture midway.
  const latest = useEffectEvent(() => options);

  useEffect(() => {
    if (!selectable) return;
    const engine = new Selection(() => latest().container(), { longPressThreshold });
    let anchor = 0;
    let isOnEvent = false;
    let isActive = false;
    let span: SlotSpan | undefined;

    function spanTo(slot: number): SlotSpan | undefined {
      // Clips the span to the area. With 5 slots and the anchor at 2, a pointer at 5 gives 2 to 4;
      // if both are at -1, `last` stays below `first` and there is no span.
      const first = Math.max(0, Math.min(anchor, slot));
      const last = Math.min(latest().slotCount - 1, Math.max(anchor, slot));
      return first <= last ? { first, last } : undefined;
    }
    function show(next: SlotSpan | undefined) {
      if (next?.first === span?.first && next?.last === span?.last) return;
      span = next;
      setShown(next);
    }
    function finish(selected?: SlotSpan, action: SlotAction = 'select') {
      show(undefined);
      if (selected) latest().onSelect(selected, action);
      // A plain click never became active, so it calls `onSelectEnd` as little as `onSelectStart`.
      if (isActive) latest().onSelectEnd?.();
      isActive = false;
    }
    // A click on an event selects no slot.
    const finishClick = (action: SlotAction) => () =>
      finish(isOnEvent ? undefined : spanTo(anchor), action);

    engine.on({
      beforeSelect(press: PressData) {
        const container = latest().container();
        if (!container) return false;
        isOnEvent = isEvent(container, press);
        const isOnControl = !!getNodeFromPoint(container, press)?.closest('a, button');
        // On an event, only `ignoreEvents` refuses the press; the check for links and buttons
        // applies to the rest of the area.
        if (isOnEvent ? selectable === 'ignoreEvents' : isOnControl) return false;
        anchor = latest().slotAt(press);
        return true;
      },
      selecting(point) {
        if (!isActive) latest().onSelectStart?.();
        isActive = true;
        show(spanTo(latest().slotAt(point)));
      },
      select: () => finish(span),
      click: finishClick('click'),
      doubleClick: finishClick('doubleClick'),
      reset: () => finish(),
    });
    engines?.add(engine);
    return () => {
      engines?.delete(engine);
      // Sends no `reset`, so the shown span has to be cleared separately.
      engine.teardown();
      setShown(undefined);
    };
  }, [selectable, longPressThreshold, engines]);

  return shown;
}
