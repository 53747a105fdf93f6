import { ContactsSystemFolderIds, type ValueOf } from 'corvane-interface';
import type { ParseKeys } from 'i18next';

/** The kinds of list in the people tab, and the sources of the people picker. */
export const PeopleNavKey = {
  Directory: 'directory',
  SharedContacts: 'shared-contacts',
  MailGroup: 'mail-group',
  Contacts: 'contacts',
  MeetingRoom: 'meeting-room',
  VipContacts: 'vip-contacts',
  RecentRecipients: 'recent-recipients',
} as const;
export type PeopleNavKey = ValueOf<typeof PeopleNavKey>;

export const PeopleMailGroupListId = {
  Company: 'company',
  Join: 'join',
  Manage: 'manage',
} as const;
export type PeopleMailGroupListId = ValueOf<typeof PeopleMailGroupListId>;

export const MailGroupListTranslationKeys = {
  company: 'navigate.tab.label.enterprise.mailgroup',
  join: 'navigate.tab.label.mailgroup.join.my.new',
  manage: 'navigate.tab.label.mailgroup.manage.my.new',
} as const satisfies Record<PeopleMailGroupListId, ParseKeys>;

export const MailGroupDetailInfoPages = {
  MailGroupDetail: 'mail-group-detail',
  ManageMembers: 'manage-members',
  MailGroupMemberAudit: 'mail-group-member-audit',
  MailGroupBasicSettings: 'mail-group-basic-settings',
} as const;
export type MailGroupDetailInfoPages = ValueOf<typeof MailGroupDetailInfoPages>;

export const ContactDetailExtraInfoMap = { Edit: 'edit' } as const;

export const DefaultListId = '0';

export function generateNavId(navType: PeopleNavKey, listId: string): string {
  return `${navType}_${listId}`;
}

const { AllMailContacts, Starred, Colleagues, Friends, UnGrouped } = ContactsSystemFolderIds;

export const SortedSystemFoldersInPeopleNav: readonly string[] = [
  AllMailContacts,
  Starred,
  Colleagues,
  Friends,
  UnGrouped,
];

export const ContactsSystemFoldersToTranslationKey: Readonly<
  Record<string, ParseKeys | undefined>
> = {
  [AllMailContacts]: 'people.contacts.navigation.all',
  [Starred]: 'people.contacts.navigation.starred',
  [Colleagues]: 'people.contacts.navigation.colleagues',
  [Friends]: 'people.contacts.navigation.friends',
  [UnGrouped]: 'people.contacts.navigation.ungrouped',
};

export function getContactFolderName(
  { id, name }: { id: string; name: string },
  t: (key: ParseKeys) => string,
): string {
  const key = ContactsSystemFoldersToTranslationKey[id];
  return key ? t(key) : name;
}

/** System folders first, then the user's own, then those that others share. */
export function sortContactFolderList<
  Folder extends { id: string; system: boolean; isShared: boolean },
>(folders: readonly Folder[]): Folder[] {
  const group = ({ system, isShared }: Folder) => (isShared ? 2 : system ? 0 : 1);
  const position = (folder: Folder) =>
    group(folder) === 0
      ? SortedSystemFoldersInPeopleNav.indexOf(folder.id)
      : Number.parseInt(folder.id, 10) || 0;
  return folders.toSorted((a, b) => group(a) - group(b) || position(a) - position(b));
}
