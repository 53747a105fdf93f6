import type { ValueOf } from '../utils/valueOf.ts';

/** How far the migration of an old mailbox is. */
export const MigrateStatus = {
  NOT_BEGIN_COMMON: '0',
  BEGIN: '1',
  OVER: '2',
  FAIL: '3',
  NO_ACCESS: '4',
  NOT_BEGIN_NEW: '5',
} as const;
export type MigrateStatus = ValueOf<typeof MigrateStatus>;

/** The protocol by which an old mailbox is read. */
export const MigrateType = { POP: '0', POP_SSL: '1', IMAP: '2', IMAP_SSL: '3' } as const;
export type MigrateType = ValueOf<typeof MigrateType>;
