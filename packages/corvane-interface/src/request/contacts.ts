import type { ValueOf } from '../utils/valueOf.ts';

/** The operation that deletes a personal contact. */
export const RemoveContactOpType = { Remove: 'delete_permanent' } as const;
export type RemoveContactOpType = ValueOf<typeof RemoveContactOpType>;

/** The fields that a personal contact has beyond name and email address. */
export const ContactExtraFieldNames = {
  MobilePhone: 'mobilePhone',
  HomePhone: 'homePhone',
  WorkPhone: 'workPhone',
  WorkEmail: 'workEmail',
  HomeEmail: 'homeEmail',
  HomeAddress: 'homeAddress',
  BusinessAddress: 'businessAddress',
  Birthday: 'birthday',
  Anniversary: 'anniversary',
  Company: 'companyName',
  Department: 'department',
  JobTitle: 'title',
  Homepage: 'homepage',
  Note: 'note',
} as const;
export type ContactExtraFieldNames = ValueOf<typeof ContactExtraFieldNames>;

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
