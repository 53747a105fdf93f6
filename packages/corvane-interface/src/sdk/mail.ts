import type { ValueOf } from '../utils/valueOf.ts';

/** Whether a row of a mail list names the sender or the recipients. */
export const MailItemNameShowMode = { FROM: 'from', TO: 'to' } as const;
export type MailItemNameShowMode = ValueOf<typeof MailItemNameShowMode>;
