import type { ValueOf } from '../../utils/valueOf.ts';

/** Who or what a recipient is. */
export const RecipientTypeConst = {
  PersonalContact: '0',
  Account: '1',
  MailGroup: '2',
  Other: '3',
  Department: '4',
} as const;
export type RecipientTypeConst = ValueOf<typeof RecipientTypeConst>;
