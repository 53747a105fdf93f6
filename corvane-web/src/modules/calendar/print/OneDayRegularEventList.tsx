/*
 * Prints the timed events of one day as boxes over 48 half-hour lines. The arrangement gives each
 * block in minutes and columns; minutes become pixels from the top, columns become percentages of
 * the width. It is memoised on the events and the start of the day, so a change of height or
 * colours doesn't arrange them again.
 */
import { type CSSProperties, useMemo } from 'react';
import { arrangeOneDayEvents } from './arrangement/dayLayout.ts';
import { DisplayEventItem } from './DisplayEventItem.tsx';
import { paper } from './paper.ts';
import { type FolderColors, getEventColor, type PrintedEvent } from './weekRows.ts';

/**
 * Used by the arrangement and again for the height, so the room kept for a short event matches its
 * box. It also holds after the cut at midnight: an event from minute 1430 has 10 minutes left but
 * is drawn 30 high.
 */
const minMinutes = 30;
const halfHours = [...Array(48).keys()];

/**
 * Full hours get a solid line and half hours a dotted one: index 3 is 01:30, so dotted.
 */
function getRule(halfHour: number): string | undefined {
  if (halfHour === 0) return undefined;
  return halfHour % 2 ? `1px dotted ${paper.faintRule}` : `1px solid ${paper.faintRule}`;
}

/** The timed events of one day over its 24 hours. */
export function OneDayRegularEventList({
  eventList,
  beginTimestamp,
  folders,
  oneHourHeight,
  className,
  style,
}: {
  eventList: readonly PrintedEvent[];
  beginTimestamp: number;
  folders: FolderColors;
  oneHourHeight: number;
  className?: string;
  style?: CSSProperties;
}) {
  const arranged = useMemo(
    () =>
      arrangeOneDayEvents(eventList, {
        minMinutes,
        startOfDayTimestamp: beginTimestamp,
      }),
    [eventList, beginTimestamp],
  );
  const toPixels = (minutes: number) => (minutes * oneHourHeight) / 60;
  return (
    <div className={className} style={{ position: 'relative', ...style }}>
      {halfHours.map((index) => (
        <div
          key={index}
          style={{ boxSizing: 'border-box', height: toPixels(30), borderTop: getRule(index) }}
        />
      ))}
      {arranged.map(({ event, arrangedBlock: block }) => (
        <DisplayEventItem
          key={event.id}
          color={getEventColor(folders, event)}
          subject={event.subject}
          textLineHeight={12}
          // What runs past midnight is printed in the next day's column.
          height={toPixels(Math.max(minMinutes, Math.min(block.rowLength, 1440 - block.rowStart)))}
          style={{
            position: 'absolute',
            top: toPixels(block.rowStart),
            left: `${(block.columnStart / block.columnCount) * 100}%`,
            width: `${(block.columnLength / block.columnCount) * 100}%`,
          }}
        />
      ))}
    </div>
  );
}
