import type { ValueOf } from 'corvane-interface';

export const ContactListPageSize = 20;
/** The largest page of contacts when the organisation sets no recipient limit. */
export const DefaultContactListMaxPageSize = 300;
export const AccountListPageSize = 20;
export const AccountListMaxPageSize = 100;
export const MailGroupListPageSize = 20;
export const MaxMailGroupMembersNumberPerPage = 50;

export const ContactsSystemFolderIds = {
  UnGrouped: '100000000',
  Friends: '100000001',
  Colleagues: '100000002',
  Starred: '100000003',
  AllMailContacts: '100000004',
} as const;
export type ContactsSystemFolderIds = ValueOf<typeof ContactsSystemFolderIds>;

export const ContactFolderPermission = {
  None: '-',
  Read: 'read',
  ReadWrite: 'read-write',
} as const;

export const contactStorageType = 'corvane_mt_personalcontact';
