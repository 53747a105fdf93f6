import type { ValueOf } from '../../utils/valueOf.ts';

/** The kind of a mail group; there is no "3". */
export const MailGroupType = {
  Normal: '0',
  Department: '1',
  Dynamic: '2',
  ComboGroup: '4',
} as const;
export type MailGroupType = ValueOf<typeof MailGroupType>;

/** The state of a mail group. */
export const MailGroupInfoStatus = {
  NORMAL: '0',
  FREEZE: '1',
  NOTINIT: '17',
  SLEEP: '18',
} as const;
export type MailGroupInfoStatus = ValueOf<typeof MailGroupInfoStatus>;

/** What a member applies for. */
export const MailGroupMemberApplyType = { Join: 0, Exit: 1 } as const;
export type MailGroupMemberApplyType = ValueOf<typeof MailGroupMemberApplyType>;
