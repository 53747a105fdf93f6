import type { BasicError } from 'corvane-err-utils';
import { MailNavType, ShortcutItemType } from 'corvane-interface';
import type { NavigationShortcut } from 'corvane-request-routes';
import type { MailReadStatusUpdatePayload } from '../../events/mailEvents.ts';
import {
  DefaultShortcuts,
  isSystemFlagIdType,
  NotEffectiveFolderIds,
  SystemSearchIds,
} from '../constants/index.ts';
import { applyReadCounts, type NavigationRecords } from './navigationChanges.ts';
import {
  getFoldersIdMap,
  getTagsIdMap,
  type IFolderNavItem,
  type INavItem,
  type ITagNavItem,
  type NavItemBase,
  type NavItemsById,
} from './navigationItems.ts';
import { hasTagOrder, sortTags } from './tagOrder.ts';

export interface StoredNavigation extends NavigationRecords {
  /** Absent until they could be loaded. */
  shortcuts?: readonly NavigationShortcut[];
  folderIdsWithNewMail: readonly string[];
  mutedFolderIds?: readonly string[];
  isLoading: boolean;
  /** Set only while there is no complete snapshot of the folders and tags. */
  error?: BasicError;
  /** Their counts come on top of those of the service, which doesn't know of them yet. */
  pendingReads?: readonly MailReadStatusUpdatePayload[];
  /** `tags` is in an order that the service has not confirmed yet. */
  isTagOrderOptimistic: boolean;
}

export interface NavigationValue {
  isLoading: boolean;
  error?: BasicError;
  favoriteItems: readonly INavItem[];
  /** Flat, with siblings in display order; the tree follows from `parentId`. */
  folders: readonly IFolderNavItem[];
  foldersIdMap: NavItemsById<IFolderNavItem>;
  /** Without the flags. */
  tags: readonly ITagNavItem[];
  tagsIdMap: NavItemsById<ITagNavItem>;
  /** Leaves out deleted mail, spam, drafts and advertising. */
  totalUnreadCount: number;
  enableTagOrder: boolean;
}

export function toNavigationValue(stored: StoredNavigation): NavigationValue {
  const { isLoading, error, folderIdsWithNewMail, pendingReads = [] } = stored;
  const { folders = [], tags = [] } = pendingReads.reduce<NavigationRecords>(
    applyReadCounts,
    stored,
  );
  const shortcuts = stored.shortcuts ?? DefaultShortcuts;
  const permanent = shortcuts.filter(({ always }) => always);

  const foldersIdMap = getFoldersIdMap({
    folders: folders.map((folder) =>
      stored.mutedFolderIds?.includes(folder.id) ? { ...folder, notify: false } : folder,
    ),
    folderIdsWithNewMail,
    favoriteFolderIds: targetIds(shortcuts, ShortcutItemType.folder),
    alwaysFavoriteFolderIds: targetIds(permanent, ShortcutItemType.folder),
  });
  const orderedTags = stored.isTagOrderOptimistic ? tags : sortTags(tags);
  const pureTags = orderedTags.filter(({ id }) => !isSystemFlagIdType(id));
  const tagsIdMap = getTagsIdMap({
    pureTags,
    favoriteTagIds: targetIds(shortcuts, ShortcutItemType.tag),
    alwaysFavoriteTagIds: targetIds(permanent, ShortcutItemType.tag),
  });
  const totalUnreadCount = folders
    .filter(({ id, topParentId }) => !NotEffectiveFolderIds.includes(topParentId || id))
    .reduce((sum, { unread }) => sum + unread, 0);

  function toFavoriteItem({
    type,
    objectId: id = '',
    always = false,
  }: NavigationShortcut): INavItem | undefined {
    if (type === ShortcutItemType.unread) {
      const search = systemItem(SystemSearchIds.unread, always);
      return { ...search, type: MailNavType.SysSearch, unreadCount: totalUnreadCount };
    }
    if (type === ShortcutItemType.folder) {
      return foldersIdMap[id] ?? (always ? folderPlaceholder(id) : undefined);
    }
    if (type !== ShortcutItemType.tag) return undefined;
    if (!isSystemFlagIdType(id)) return tagsIdMap[id] ?? (always ? tagPlaceholder(id) : undefined);
    const { unread = 0, total = 0 } = tags.find((tag) => tag.id === id) ?? {};
    return {
      ...systemItem(id, always),
      type: MailNavType.Flag,
      unreadCount: unread,
      totalCount: total,
    };
  }

  return {
    isLoading,
    error,
    favoriteItems: shortcuts.flatMap((shortcut) => toFavoriteItem(shortcut) ?? []),
    folders: folders
      .toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0))
      .flatMap(({ id }) => foldersIdMap[id] ?? []),
    foldersIdMap,
    tags: pureTags.flatMap(({ id }) => tagsIdMap[id] ?? []),
    tagsIdMap,
    totalUnreadCount,
    enableTagOrder: hasTagOrder(tags),
  };
}

function targetIds(shortcuts: readonly NavigationShortcut[], type: ShortcutItemType): string[] {
  return shortcuts.flatMap((shortcut) => (shortcut.type === type && shortcut.objectId) || []);
}

function systemItem(id: string, isAlwaysFavorite: boolean): NavItemBase {
  return {
    id,
    name: '',
    unreadCount: 0,
    totalCount: 0,
    isSystem: true,
    isPopAccount: false,
    isFavorite: true,
    isAlwaysFavorite,
  };
}

// The default favourites stay usable while the folders and tags are unknown.
function folderPlaceholder(id: string): IFolderNavItem {
  return {
    ...systemItem(id, true),
    type: MailNavType.Folder,
    parentId: '',
    topParentId: '',
    hasNewMail: false,
    notify: false,
  };
}

function tagPlaceholder(id: string): ITagNavItem {
  return { ...systemItem(id, true), type: MailNavType.Tag, color: '', isBeebox: false, ai: false };
}
