/*
 * Turns events into the items that the printed weeks draw, and tells which of them fall on a given
 * day. A week's events are arranged into rows and get their colour, text and arrows; the day
 * functions then work on these rows, with days counted from 0 at the start of the week. The order
 * of the rows matters, because the month's grid draws the first ones and looks for overflow in the
 * rest.
 */
import type { CalendarEvent, CalendarFolder } from 'corvane-core-sdk';
import { dayjs } from 'corvane-utils';
import type { Dayjs } from 'dayjs';
import { arrangeWeekEventInDayMode } from './arrangement/weekLayout.ts';

/**
 * The grid cuts its rows at this number and the overflow check starts at it, so a row is either
 * drawn or counted as overflow.
 */
export const MaxEventInADayInGrid = 5;

/** An event as it is printed: by the clock of the user's zone as if it were UTC, under its display subject. */
export interface PrintedEvent
  extends Pick<CalendarEvent, 'id' | 'start' | 'end' | 'allDay' | 'subject' | 'folderId'> {
  /** Replaces the colour of the event's calendar. */
  tagColor?: string;
}

export type FolderColors = readonly Pick<CalendarFolder, 'id' | 'color'>[] | undefined;

export interface PrintedEvents {
  eventList: readonly PrintedEvent[];
  folders: FolderColors;
}

/**
 * Empty if the calendar is unknown or the folders are undefined; the event box then uses its own
 * default.
 */
export const getEventColor = (folders: FolderColors, { folderId, tagColor }: PrintedEvent) =>
  tagColor ?? folders?.find(({ id }) => id === folderId)?.color ?? '';

export interface DisplayItem {
  id: string;
  color: string;
  subject: string;
  startIndex: number;
  size: number;
  isCrossDay: boolean;
  showLeftArrow: boolean;
  showRightArrow: boolean;
}

/**
 * `weekStart` has to be on the same clock as the events, local time written as UTC, or the columns
 * won't match the days. An event from 22:00 to 06:00 covers two columns and so counts as crossing
 * days, however short it is.
 */
export function getWeekRows(
  events: readonly PrintedEvent[],
  folders: FolderColors,
  weekStart: Dayjs,
): DisplayItem[][] {
  const startOfWeekTimestamp = weekStart.valueOf();
  return arrangeWeekEventInDayMode(events, { startOfWeekTimestamp }).map((row) =>
    row.map(({ event, arrangedBlock, isStartTimeBeforeView, isEndTimeAfterView }) => ({
      id: event.id,
      color: getEventColor(folders, event),
      subject: (event.allDay ? '' : `${dayjs.utc(event.start).format('HH:mm')} `) + event.subject,
      startIndex: arrangedBlock.columnStart,
      size: arrangedBlock.columnLength,
      isCrossDay: isStartTimeBeforeView || isEndTimeAfterView || arrangedBlock.columnLength > 1,
      showLeftArrow: isStartTimeBeforeView,
      showRightArrow: isEndTimeAfterView,
    })),
  );
}

export const dayIndexes = [0, 1, 2, 3, 4, 5, 6];

/**
 * The end is exclusive: index 2 with size 2 means days 2 and 3.
 */
export const getItemsOfDay = (rows: readonly DisplayItem[][], day: number) =>
  rows.flat().filter(({ startIndex, size }) => startIndex <= day && day < startIndex + size);

/** The days on which the month's grid has no room for some event. */
export const getOverflowDayIndexes = (rows: readonly DisplayItem[][]) =>
  dayIndexes.filter((day) => getItemsOfDay(rows.slice(MaxEventInADayInGrid), day).length > 0);
