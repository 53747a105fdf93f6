import type { ValueOf } from '../../utils/valueOf.ts';

/** The functions of the service's common-method request. */
export const CommonMethodFuncName = {
  CalendarListFolder: 'calendarListFolder',
  CalendarFreeBusy: 'calendarFreeBusy',
  CalendarUpdateFolder: 'calendarUpdateFolder',
  CalendarCreateFolder: 'calendarAddFolder',
  CalendarRemoveFolder: 'calendarRemoveFolder',
} as const;
export type CommonMethodFuncName = ValueOf<typeof CommonMethodFuncName>;
