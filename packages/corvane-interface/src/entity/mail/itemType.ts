import type { ValueOf } from '../../utils/valueOf.ts';

/** Whether a list item is a single mail or a conversation. */
export const MailItemType = { mail: 'mail', session: 'session' } as const;
export type MailItemType = ValueOf<typeof MailItemType>;
