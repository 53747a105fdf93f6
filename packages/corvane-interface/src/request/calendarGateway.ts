import type { ValueOf } from '../utils/valueOf.ts';

/** The status of an event as the calendar's remote interface writes it. */
export const RpcCalendarEventStatus = { Cancelled: 'CANCELLED', Confirmed: 'CONFIRMED' } as const;
export type RpcCalendarEventStatus = ValueOf<typeof RpcCalendarEventStatus>;
