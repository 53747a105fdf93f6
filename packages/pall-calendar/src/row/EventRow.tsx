/*
 * Places segments of events on the day columns of a grid. The ending row reuses the plain row for
 * the events that still fit and adds a button on each day with hidden ones.
 */
import type { ReactNode } from 'react';
import { EventButton, type EventInteraction } from '../EventButton.tsx';
import { classNames } from '../utils/helpers.ts';
import { layOutEndingRow, type Segment } from './eventLevels.ts';

/** The props that all event rows share. */
export interface EventRowMixin<E> {
  context: EventInteraction<E>;
  segments: readonly Segment<E>[];
}

/** Events side by side, each over the day cells that it covers. */
export function EventRow<E>({
  context,
  segments,
  className,
  children,
}: EventRowMixin<E> & { className?: string; children?: ReactNode }) {
  // Slots count from 0 but grid columns from 1: a segment with left 2 and span 3 fills the third
  // to fifth columns. The left slot serves as key, so no two segments of one row may start on the
  // same day.
  return (
    <div className={classNames('vsg-event-row', className)}>
      {segments.map(({ event, left, span, continuesPrior, continuesAfter }) => (
        <div
          key={left}
          className="vsg-row-segment"
          style={{ gridColumn: `${left + 1} / span ${span}` }}
        >
          <EventButton
            type="date"
            context={context}
            event={event}
            continuesPrior={continuesPrior}
            continuesAfter={continuesAfter}
          />
        </div>
      ))}
      {children}
    </div>
  );
}

/** The last row of a crowded week: a "+3 more" button on each day that has hidden events. */
export function EventEndingRow<E>({
  context,
  segments,
  slots,
  opensDialog,
  onShowMore,
}: EventRowMixin<E> & {
  slots: number;
  opensDialog?: boolean;
  onShowMore(slot: number, button: HTMLElement): void;
}) {
  // The counts are indexed by slot. They are paired with their slots before the zeros are dropped,
  // so counts of 0, 3 and 0 give a single "+3 more" button in the second column.
  const { visible, hiddenCounts } = layOutEndingRow(segments, slots);
  return (
    <EventRow context={context} segments={visible}>
      {[...hiddenCounts.entries()]
        .filter(([, count]) => count > 0)
        .map(([slot, count]) => (
          <div key={slot} className="vsg-row-segment" style={{ gridColumn: slot + 1 }}>
            <button
              type="button"
              className="vsg-show-more"
              aria-haspopup={opensDialog && 'dialog'}
              onClick={(click) => {
                click.preventDefault();
                // Keeps the click from the handlers of surrounding React elements.
                click.stopPropagation();
                // Passes the button itself, even if the click landed on something inside it. The
                // month view measures this element and compares it to recognise a second click.
                onShowMore(slot, click.currentTarget);
              }}
            >
              {context.localizer.messages.showMore(count)}
            </button>
          </div>
        ))}
    </EventRow>
  );
}
