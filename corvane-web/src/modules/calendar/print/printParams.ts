import type { CalendarEvent, CalendarFolder } from 'corvane-core-sdk';
import type { CalendarUserViewTypes } from 'corvane-interface';

/** What the tab shows at the moment of a click. */
export interface CalendarPrintParams {
  eventList: readonly CalendarEvent[];
  viewType: CalendarUserViewTypes;
  /** The selected date. */
  beginDate: number;
  /** Undefined while they load. */
  folders: readonly CalendarFolder[] | undefined;
}

export type GetPrintParams = () => CalendarPrintParams | undefined;
