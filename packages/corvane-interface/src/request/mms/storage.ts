import type { ValueOf } from '../../utils/valueOf.ts';

/** The stores whose items can be queried and worked on. */
export const QueryMimeItemsStorageTypes = {
  Todo: 'corvane_mt_todo',
  Calendar: 'corvane_mt_calendar',
  Contacts: 'corvane_mt_personalcontact',
  MailAudit: 'corvane_mt_approval',
  LargeAttachment: 'corvane_mt_tempfilespace',
} as const;
export type QueryMimeItemsStorageTypes = ValueOf<typeof QueryMimeItemsStorageTypes>;

/** The stores from which one item can be loaded. */
export const LoadMimeItemStorageTypes = {
  Calendar: 'corvane_mt_calendar',
  Contacts: 'corvane_mt_personalcontact',
  Mail: 'corvane_mt_mail',
} as const;
export type LoadMimeItemStorageTypes = ValueOf<typeof LoadMimeItemStorageTypes>;

/** The operation that approves or rejects mail awaiting audit. */
export const QueryMimeItemsOpTypes = { MailAudit: 'approval_action' } as const;
export type QueryMimeItemsOpTypes = ValueOf<typeof QueryMimeItemsOpTypes>;
