/*
 * Draws the day cells of one row and turns pointer gestures into ranges of its days. The gesture
 * area may span several rows, so each row maps the same pointer position to its own slots and
 * reports just the days it covers. The hook returns the span in progress, which the cells use for
 * highlighting.
 */
import { useRef } from 'react';
import { getBoundsForNode, getSlotAtX, type Point } from '../selection/geometry.ts';
import { useSlotSelection } from '../selection/useSlotSelection.ts';
import type { EventContext, Selectable, SlotAction } from '../types.ts';
import * as dates from '../utils/dates.ts';
import { clamp, classNames } from '../utils/helpers.ts';

export interface BackgroundCellsProps<E> extends Pick<EventContext<E>, 'components' | 'getters'> {
  range: readonly Date[];
  /** Days outside its month are dimmed. */
  date?: Date;
  selectedDate?: Date;
  rtl?: boolean;
  selectable?: Selectable;
  longPressThreshold?: number;
  /** The element in which a selection can start. It may hold several rows. */
  container(): Element | null;
  getNow(): Date;
  /** Receives the days of this row that the gesture covered. */
  onSelectSlot(days: Date[], action: SlotAction): void;
  onSelectStart?(): void;
  onSelectEnd?(): void;
}

/** The day cells under a row's events, which receive its selection gestures. */
export function BackgroundCells<E>(props: BackgroundCellsProps<E>) {
  const { range, date, selectedDate, rtl = false, getters, components, container } = props;
  const { dateCellWrapper: Wrapper, selectedBackground: SelectedBackground } = components;
  const row = useRef<HTMLDivElement>(null);

  // Returns a slot index, or a value just outside the row: -1 for a point above it and
  // range.length for one below. In a week the valid slots are 0 to 6, so 7 means that the pointer
  // has passed the row's end.
  function slotAt(point: Point): number {
    const area = container();
    if (!row.current || !area) return -1;
    const box = getBoundsForNode(row.current);
    const areaBox = getBoundsForNode(area);
    // Keeps a pointer that has left the area inside its first or last row. In an area from 100 to
    // 700, a pointer at 900 counts as 698.
    const y = clamp(point.y, areaBox.top + 1, areaBox.bottom - 2);
    if (y < box.top) return -1;
    return y >= box.bottom ? range.length : getSlotAtX(box, point.x, rtl, range.length);
  }

  const span = useSlotSelection({
    ...props,
    selectable: props.selectable,
    longPressThreshold: props.longPressThreshold,
    slotCount: range.length,
    slotAt,
    // The span includes its last slot but slice excludes its end, hence the added one: first 2 and
    // last 4 give three days.
    onSelect: ({ first, last }, action) => props.onSelectSlot(range.slice(first, last + 1), action),
  });

  const now = props.getNow();
  return (
    <div ref={row} className="vsg-row-bg">
      {range.map((day, index) => {
        // Without a gesture there is no span, and no cell is marked.
        const isSelected = !!span && span.first <= index && index <= span.last;
        const { className, style } = getters.dayProp(day);
        return (
          <Wrapper key={+day} value={day}>
            <div
              style={style}
              className={classNames(
                'vsg-day-bg',
                className,
                isSelected && 'vsg-selected-cell',
                dates.eq(day, now, 'day') && 'vsg-today',
                selectedDate && dates.eq(day, selectedDate, 'day') && 'vsg-selected-day',
                date && !dates.eq(day, date, 'month') && 'vsg-off-range-bg',
              )}
            >
              {isSelected && SelectedBackground && (
                <SelectedBackground index={index} startIdx={span.first} endIdx={span.last} />
              )}
            </div>
          </Wrapper>
        );
      })}
    </div>
  );
}
