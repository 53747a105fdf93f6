/*
 * Stacks a row's events in levels over its day cells and collects those that don't fit in an
 * ending row. Events are first cut to the row's range as segments, then spread over at most the
 * given number of rows. The row can also measure how many would fit, which lets a parent feed that
 * number back as the maximum.
 */
import { type ReactNode, type Ref, useImperativeHandle, useMemo, useRef } from 'react';
import type { EventInteraction } from '../EventButton.tsx';
import { classNames } from '../utils/helpers.ts';
import { BackgroundCells, type BackgroundCellsProps } from './BackgroundCells.tsx';
import { getDateSlotMetrics } from './dateSlotMetrics.ts';
import { EventEndingRow, EventRow } from './EventRow.tsx';
import { eventLevels, getRowSegments } from './eventLevels.ts';

/**
 * Lets style objects carry the calendar's own CSS variables, which React's types would otherwise
 * reject.
 */
declare module 'react' {
  interface CSSProperties {
    [variable: `--vsg-${string}`]: string | number | undefined;
  }
}

export interface DateContentRowHandle {
  /** How many event rows fit; nothing while the row is hidden. Needs `renderForMeasure`. */
  getRowLimit(): number | undefined;
}

export interface DateContentRowProps<E>
  extends EventInteraction<E>,
    Omit<BackgroundCellsProps<E>, 'container' | 'components' | 'getters'> {
  /**
   * Gives the parent the measuring handle, not the DOM element.
   */
  ref?: Ref<DateContentRowHandle>;
  className?: string;
  events: readonly E[];
  minRows: number;
  maxRows: number;
  /** Adds an invisible event row to measure. */
  renderForMeasure?: boolean;
  /** Whether the view has any events, which could be dragged into this row. */
  eventsInView: boolean;
  isAllDay?: boolean;
  resourceId?: unknown;
  container?(): Element | null;
  renderHeader?(date: Date): ReactNode;
  moreOpensDialog?: boolean;
  onShowMore(date: Date, button: HTMLElement): void;
}

/** One row of day cells with its events stacked in levels. */
export function DateContentRow<E>({ ref, className, ...props }: DateContentRowProps<E>) {
  const { range, events, accessors, minRows, maxRows, renderHeader } = props;
  const { weekWrapper: WeekWrapper } = props.components;
  const root = useRef<HTMLDivElement>(null);
  const sample = useRef<HTMLDivElement>(null);

  // Compared by identity: a parent that builds a new range array on each render makes the row lay
  // out its events every time.
  const slotMetrics = useMemo(() => getDateSlotMetrics(range), [range]);
  // A maximum of 0, as before the first measurement, skips the segments altogether, so the row
  // shows neither events nor a "more" button.
  const { levels, ending } = useMemo(
    () => eventLevels(maxRows > 0 ? getRowSegments(events, slotMetrics, accessors) : [], maxRows),
    [events, slotMetrics, accessors, maxRows],
  );

  // Reads the elements when called, so each call returns the current size.
  useImperativeHandle(ref, () => ({
    getRowLimit() {
      const row = sample.current?.getBoundingClientRect();
      // A hidden row has a height of 0, which would also make the division below meaningless.
      if (!root.current || !row?.height) return undefined;
      // Counts from the top of the sample, which lies below any date headers, to the bottom of the
      // row. With 130px of room and rows of 24px, five fit.
      const room = root.current.getBoundingClientRect().bottom - row.top;
      // At least one row, so that even a very low week can show its "more" buttons.
      return Math.max(1, Math.floor(room / row.height));
    },
  }));

  // Without a container from the parent, selections start within this row alone. The date of a
  // clicked "more" button is looked up here, as the ending row knows only slot numbers.
  return (
    <div
      ref={root}
      className={classNames('vsg-date-row', className)}
      style={{ '--vsg-slots': range.length, '--vsg-min-rows': minRows }}
    >
      <BackgroundCells {...props} container={props.container ?? (() => root.current)} />
      <WeekWrapper {...props} slotMetrics={slotMetrics}>
        {renderHeader && <div className="vsg-date-headers">{range.map(renderHeader)}</div>}
        <div className="vsg-row-content">
          {props.renderForMeasure && <div ref={sample} className="vsg-event-row vsg-sample" />}
          {[...levels.entries()].map(([level, segments]) => (
            <EventRow key={level} context={props} segments={segments} />
          ))}
          {ending.length > 0 && (
            <EventEndingRow
              context={props}
              segments={ending}
              slots={slotMetrics.slots}
              opensDialog={props.moreOpensDialog}
              onShowMore={(slot, button) =>
                props.onShowMore(slotMetrics.getDateForSlot(slot), button)
              }
            />
          )}
        </div>
      </WeekWrapper>
    </div>
  );
}
