export { ContactFolderPermission, ContactsSystemFolderIds } from 'corvane-interface';

export const ContactListPageSize = 20;
/** The largest page of contacts when the organisation sets no recipient limit. */
export const DefaultContactListMaxPageSize = 300;
export const AccountListPageSize = 20;
export const AccountListMaxPageSize = 100;
export const MailGroupListPageSize = 20;
export const MaxMailGroupMembersNumberPerPage = 50;

export const contactStorageType = 'corvane_mt_personalcontact';
