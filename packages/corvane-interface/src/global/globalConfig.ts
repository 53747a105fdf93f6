import type { ValueOf } from '../utils/valueOf.ts';

/** How strongly recipients outside the organisation are marked. */
export const OutsideWarningLevel = { NoWarning: '0', Default: '1', Warning: '2' } as const;
export type OutsideWarningLevel = ValueOf<typeof OutsideWarningLevel>;

/** The view in which the calendar opens. */
export const CalendarUserViewTypes = { Day: 1, Week: 2, Month: 3, List: 4 } as const;
export type CalendarUserViewTypes = ValueOf<typeof CalendarUserViewTypes>;

/** Which mails of a conversation open expanded. */
export const MailExpandMode = { First: 1, Unread: 2, All: 3, None: 4 } as const;
export type MailExpandMode = ValueOf<typeof MailExpandMode>;

/** What happens when a sender requests a read receipt. */
export const SendReceiptMode = { AskEveryTime: 1, Always: 2, Never: 3 } as const;
export type SendReceiptMode = ValueOf<typeof SendReceiptMode>;

/** What somebody may do on behalf of another account: bits that are added up. */
export const MailBehalfRights = { Mail: 1, Calendar: 2, HideBehalf: 4 } as const;
export type MailBehalfRights = ValueOf<typeof MailBehalfRights>;
