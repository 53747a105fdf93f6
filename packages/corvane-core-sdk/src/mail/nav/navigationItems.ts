import { MailNavType } from 'corvane-interface';
import type { NavigationFolder, NavigationTag } from 'corvane-request-routes';

export interface NavItemBase {
  id: string;
  /** Views translate the names of system items from their ids. */
  name: string;
  unreadCount: number;
  totalCount: number;
  isSystem: boolean;
  isPopAccount: boolean;
  isFavorite: boolean;
  isAlwaysFavorite: boolean;
}

export interface IFolderNavItem extends NavItemBase {
  type: typeof MailNavType.Folder;
  parentId: string;
  topParentId: string;
  /** New mail was delivered here, whatever `notify` says. */
  hasNewMail: boolean;
  notify: boolean;
}

export interface ITagNavItem extends NavItemBase {
  type: typeof MailNavType.Tag;
  color: string;
  /** The sidebar offers no commands for such a tag. */
  isBeebox: boolean;
  ai: boolean;
  aiTagInitialized?: boolean;
  aiDescription?: string;
  aiTagType?: string;
}

export interface IFlagNavItem extends NavItemBase {
  type: typeof MailNavType.Flag;
}

export interface ISysSearchNavItem extends NavItemBase {
  type: typeof MailNavType.SysSearch;
}

export type INavItem = IFolderNavItem | ITagNavItem | IFlagNavItem | ISysSearchNavItem;

export type NavItemsById<Item> = Readonly<Record<string, Item | undefined>>;

function toItemBase(
  { id, name, unread, total, system, pop }: NavigationFolder | NavigationTag,
  favoriteIds: readonly string[],
  alwaysFavoriteIds: readonly string[],
): NavItemBase {
  return {
    id,
    name,
    unreadCount: unread,
    totalCount: total,
    isSystem: system,
    isPopAccount: pop,
    isFavorite: favoriteIds.includes(id),
    isAlwaysFavorite: alwaysFavoriteIds.includes(id),
  };
}

export function getFoldersIdMap({
  folders,
  folderIdsWithNewMail,
  favoriteFolderIds,
  alwaysFavoriteFolderIds,
}: {
  folders: readonly NavigationFolder[];
  folderIdsWithNewMail: readonly string[];
  favoriteFolderIds: readonly string[];
  alwaysFavoriteFolderIds: readonly string[];
}): NavItemsById<IFolderNavItem> {
  const items = folders.map(
    (folder): IFolderNavItem => ({
      ...toItemBase(folder, favoriteFolderIds, alwaysFavoriteFolderIds),
      type: MailNavType.Folder,
      parentId: folder.parentId,
      topParentId: folder.topParentId ?? '',
      hasNewMail: folderIdsWithNewMail.includes(folder.id),
      notify: folder.notify,
    }),
  );
  return Object.fromEntries(items.map((item) => [item.id, item]));
}

export function getTagsIdMap({
  pureTags,
  favoriteTagIds,
  alwaysFavoriteTagIds,
}: {
  pureTags: readonly NavigationTag[];
  favoriteTagIds: readonly string[];
  alwaysFavoriteTagIds: readonly string[];
}): NavItemsById<ITagNavItem> {
  const items = pureTags.map(
    (tag): ITagNavItem => ({
      ...toItemBase(tag, favoriteTagIds, alwaysFavoriteTagIds),
      type: MailNavType.Tag,
      color: tag.color,
      isBeebox: Boolean(tag.beebox),
      ai: tag.ai,
      aiTagInitialized: tag.aiTagInitialized,
      aiDescription: tag.aiDescription,
      aiTagType: tag.aiTagType,
    }),
  );
  return Object.fromEntries(items.map((item) => [item.id, item]));
}
