import type { BasicError } from 'corvane-err-utils';
import { MailNavType } from 'corvane-interface';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { IFolderNavItem } from '../../mail/nav/navigationItems.ts';
import type { NavigationValue } from '../../mail/nav/navigationValue.ts';
import type { PstFolder, PstMailboxDeps } from './pstRequests.ts';

interface StoredNavigation {
  folders: readonly PstFolder[];
  isLoading: boolean;
  error?: BasicError;
}

const RootLevelParentFolderId = '';

function getFoldersIdMap(folders: readonly PstFolder[]): Record<string, IFolderNavItem> {
  const ids = new Set(folders.map(({ id }) => id));
  return Object.fromEntries(
    folders.map(({ id, name, parentId, unread, total = 0 }) => [
      id,
      {
        type: MailNavType.Folder,
        id,
        name,
        // The top of the file's tree, and folders that hold no mail, are not listed.
        parentId: parentId && ids.has(parentId) ? parentId : RootLevelParentFolderId,
        topParentId: '',
        unreadCount: unread,
        totalCount: total,
        hasNewMail: false,
        isFavorite: false,
        isAlwaysFavorite: false,
        isSystem: false,
        isPopAccount: false,
        notify: false,
      },
    ]),
  );
}

function modelTransformer({ folders, isLoading, error }: StoredNavigation): NavigationValue {
  const foldersIdMap = getFoldersIdMap(folders);
  return {
    isLoading,
    error,
    foldersIdMap,
    folders: Object.values(foldersIdMap).sort((a, b) => a.name.localeCompare(b.name)),
    totalUnreadCount: folders.reduce((sum, { unread }) => sum + unread, 0),
    favoriteItems: [],
    tags: [],
    tagsIdMap: {},
    enableTagOrder: false,
  };
}

/** The folders of an imported mailbox, in the shape of an account's navigation. */
export class PSTMailboxNavigationReactiveModel extends ReactiveModel<
  StoredNavigation,
  NavigationValue
> {
  override isDropFromCache = false;
  readonly RootLevelParentFolderId = RootLevelParentFolderId;
  private readonly deps: PstMailboxDeps;
  private readonly version = new VersionMutex();

  constructor(deps: PstMailboxDeps) {
    super({ initValue: { folders: [], isLoading: true }, modelTransformer });
    this.deps = deps;
    void this.getData();
  }

  async getData(): Promise<void> {
    const { accountId, requestClient } = this.deps;
    const ticket = this.version.update();
    this.setValue({ ...this.originValue, isLoading: true });
    const result = await requestClient.request('PSTMailboxGetMailFolderList', { accountId });
    if (ticket.isExpired()) return;
    this.setValue(
      result.isOk()
        ? { folders: result.value, isLoading: false }
        : { ...this.originValue, isLoading: false, error: result.value },
    );
  }

  deactivate(): void {
    // An imported mailbox never changes, so there is nothing to stop.
  }
}
