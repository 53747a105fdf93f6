import { createQueryStateRoute, TabConfig } from '#web/service/tabs/index.ts';

export const peopleTabConfig = new TabConfig(
  'people',
  createQueryStateRoute(['accountId', 'navType', 'listId', 'detailId', 'extraInfo']),
);

const allContactsListId = '100000004';

export function openEditContactTab(contact: { contactId: string; accountId?: string }): void {
  const { contactId: detailId, accountId } = contact;
  peopleTabConfig.showTab({
    state: {
      accountId,
      navType: 'contacts',
      listId: allContactsListId,
      detailId,
      extraInfo: 'edit',
    },
  });
}
