import type { ValueOf } from '../utils/valueOf.ts';

export const MailListFilterMode = {
  ALL: 'all',
  UNREAD: 'unread',
  READ: 'read',
  FOLLOW_UP: 'follow_up',
  COMPLETED: 'completed',
  WITH_ATTACHMENT: 'with_attachment',
} as const;
export type MailListFilterMode = ValueOf<typeof MailListFilterMode>;

/** The filter when none is chosen, or one that does not exist. */
export const DefaultMailListFilterMode = MailListFilterMode.ALL;
