import { ContactsSystemFolderIds } from 'corvane-interface';
import { createQueryStateRoute, type QueryState, TabConfig } from '#web/service/tabs/index.ts';
import {
  ContactDetailExtraInfoMap,
  MailGroupDetailInfoPages,
  PeopleMailGroupListId,
  PeopleNavKey,
} from './peopleNavigation.ts';

const fields = ['accountId', 'navType', 'listId', 'detailId', 'extraInfo'] as const;

export type PeopleTabState = QueryState<(typeof fields)[number]>;

export const peopleTabConfig = new TabConfig('people', createQueryStateRoute(fields));

export function openEditContactTab(contact: { contactId: string; accountId: string }): void {
  peopleTabConfig.showTab({
    state: {
      accountId: contact.accountId,
      navType: PeopleNavKey.Contacts,
      listId: ContactsSystemFolderIds.AllMailContacts,
      detailId: contact.contactId,
      extraInfo: ContactDetailExtraInfoMap.Edit,
    },
  });
}

export function openMailGroupMemberAuditTab(group: { email: string; accountId: string }): void {
  peopleTabConfig.showTab({
    state: {
      accountId: group.accountId,
      navType: PeopleNavKey.MailGroup,
      listId: PeopleMailGroupListId.Manage,
      detailId: group.email,
      extraInfo: MailGroupDetailInfoPages.MailGroupMemberAudit,
    },
  });
}
