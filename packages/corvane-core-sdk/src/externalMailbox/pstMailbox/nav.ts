import { MailNavType } from 'corvane-interface';
import { dayjs } from 'corvane-utils';
import { LoadingModel, type LoadState } from '../../base/LoadingModel.ts';
import type { IFolderNavItem } from '../../mail/nav/navigationItems.ts';
import type { NavigationValue } from '../../mail/nav/navigationValue.ts';
import type { PstFolder, PstMailboxDeps } from './pstRequests.ts';

interface StoredFolders {
  folders: readonly PstFolder[];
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

function modelTransformer({
  folders,
  isLoading,
  error,
}: StoredFolders & LoadState): NavigationValue {
  const foldersIdMap = getFoldersIdMap(folders);
  return {
    isLoading,
    error,
    foldersIdMap,
    folders: Object.values(foldersIdMap).sort((a, b) =>
      a.name.localeCompare(b.name, dayjs.locale()),
    ),
    totalUnreadCount: folders.reduce((sum, { unread }) => sum + unread, 0),
    favoriteItems: [],
    tags: [],
    tagsIdMap: {},
    enableTagOrder: false,
  };
}

/** The folders of an imported mailbox, in the shape of an account's navigation. */
export class PSTMailboxNavigationReactiveModel extends LoadingModel<
  StoredFolders,
  NavigationValue
> {
  override isDropFromCache = false;
  readonly RootLevelParentFolderId = RootLevelParentFolderId;
  readonly #deps: PstMailboxDeps;

  constructor(deps: PstMailboxDeps) {
    super({ initValue: { folders: [], isLoading: true }, modelTransformer });
    this.#deps = deps;
    void this.load();
  }

  getData() {
    return this.reload();
  }

  protected override async fetch() {
    const { accountId, requestClient } = this.#deps;
    const result = await requestClient.request('PSTMailboxGetMailFolderList', { accountId });
    return result.applyOnOk((folders) => ({ folders }));
  }
}
