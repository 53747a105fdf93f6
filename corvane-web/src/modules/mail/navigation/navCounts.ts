import type { INavItem } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';

export interface DisplayNumber {
  type: 'unread' | 'total';
  number: number;
}

export function getNavItemDisplayNumber(item: INavItem): DisplayNumber | undefined {
  if (item.type === MailNavType.Flag || (item.type === MailNavType.Tag && !item.ai)) return;
  if (item.type === MailNavType.Folder) {
    if (item.id === SystemFolderIds.deleted) return;
    if (item.id === SystemFolderIds.draft || item.id === SystemFolderIds.spam) {
      return { type: 'total', number: item.totalCount };
    }
  }
  return { type: 'unread', number: item.unreadCount };
}

export const hasNavItemNewMailDot = (item: INavItem | undefined) =>
  item?.type === MailNavType.Folder && item.notify && item.hasNewMail;
