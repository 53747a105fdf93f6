import type { NumericBoolean } from 'corvane-interface';
import type { IUserProfile } from '../records/mailRecords.ts';
import type { ServerTask } from '../records/serverTask.ts';

/** Folders, tags, favourites, and the refresh that keeps them current. */
export interface NavigationRequests {
  NavigateGetMailNavData(parameters: {
    queryFolder: NumericBoolean;
    queryTag: NumericBoolean;
    queryPop: NumericBoolean;
    queryStack: NumericBoolean;
  }): { folders?: NavigationFolder[]; tags?: NavigationTag[] };
  NavigateGetTimerRefreshData(parameters: {
    /** "1" for the first refresh of a page, which compares with nothing. */
    reset?: NumericBoolean;
    forceRefreshQuota?: NumericBoolean;
    [field: string]: unknown;
  }): {
    mailboxQuota?: { totalStorage: number; usedStorage: number };
    mailIncrements?: MailIncrements;
    taskList?: ServerTask[];
    /** The cursors for the next refresh. */
    incrementId?: number;
    statusIncrementId?: number;
    calendarIncrementId?: number;
    /** Milliseconds until the service wants the next refresh. */
    nextRefreshTime?: number;
  };
  MMSLoadIncrement(parameters: {
    /** JSON array of `startIncrementId`, `storageOwner` and `storageType`. */
    param: string;
  }): { dataList?: { storageType: string; incrementData: StorageIncrement }[] };

  NavigateCreateFolder(parameters: {
    name: string;
    /** Empty for a folder at the top. */
    parentId: string;
  }): { folder: NavigationFolder };
  NavigateRenameFolder(parameters: { folderId: string; name: string }): FolderList;
  NavigateRemoveFolder(parameters: { folderId: string }): unknown;
  NavigateClearFolder(parameters: { folderId: string }): unknown;
  NavigateChangeFolderOrder(parameters: {
    folderId: string;
    parentId: string;
    /** Absent to place the folder after all its siblings. */
    nextSiblingId?: string;
  }): FolderList;
  NavigateSortFolders(parameters: {
    parentId: string;
    isByName?: boolean | NumericBoolean;
    isAsc?: boolean | NumericBoolean;
  }): FolderList;

  NavigateCreateTag(parameters: TagFields): { tag: NavigationTag };
  NavigateUpdateTag(parameters: TagFields & { tagId: string }): unknown;
  NavigateRenameTag(parameters: { tagId: string; name: string }): unknown;
  NavigateChangeTagColor(parameters: { tagId: string; color: string }): unknown;
  NavigateChangeTagOrder(parameters: { tagId: string; prevTagId?: string; nextTagId?: string }): {
    tags?: NavigationTag[];
  };
  GetImportantMailInfo(parameters: Record<string, never>): { info: ImportantMailInfo };
  UpdateImportantMailInfo(parameters: { info: ImportantMailInfo }): unknown;
  NavigateRemoveTag(parameters: { tagId: string }): unknown;
  NavigateGetIntelligentTagSuggestions(parameters: Record<string, never>): {
    tags?: { name: string; description: string; color: string }[];
  };
  NavigateGetSystemTags(parameters: Record<string, never>): {
    tags?: { id: string; name: string; description: string; color: string }[];
  };
  NavigateInitSystemTags(parameters: { tags: unknown[] }): unknown;
  /** Tests one page of recent mail against a rule; `nextOffset` is absent after the last page. */
  NavigateMatchSmartTagRule(parameters: { description: string; offset: number }): {
    mails: { mailId: string; subject: string; senderName: string }[];
    nextOffset?: number;
  };
  NavigateWriteSmartTagRule(parameters: { name: string }): { description: string };

  NavigateGetShortcutList(parameters: Record<string, never>): ShortcutListResponse;
  /** The desktop returns the saved list, which includes what other devices have changed. */
  NavigateSaveShortcutList(parameters: {
    /** JSON text of the whole list. */
    shortcuts: string;
    app: 'go_mail';
  }): ShortcutListResponse | undefined;
  NavigateSearchSuggestion(parameters: { keyword: string; includeAliasData?: unknown }): {
    dataList?: { rcpList: IUserProfile[]; multiple: boolean }[];
  };
}

export interface NavigationFolder {
  id: string;
  name: string;
  total: number;
  unread: number;
  parentId: string;
  topParentId?: string;
  /** The position among its siblings. */
  order?: number;
  system: boolean;
  pop: boolean;
  notify: boolean;
}

export interface NavigationTag {
  id: string;
  name: string;
  total: number;
  unread: number;
  color: string;
  system: boolean;
  pop: boolean;
  beebox: boolean;
  ai: boolean;
  aiTagInitialized?: boolean;
  aiDescription?: string;
  aiTagType?: string;
  sortOrder?: string;
}

type FolderList = { folders?: NavigationFolder[] };

type TagFields = {
  name: string;
  color?: string;
  ai?: boolean;
  aiDescription?: string;
  sampleEmails?: unknown;
};

/** What happened to the mailbox's mail since the last refresh. */
export interface MailIncrements {
  affectedFolders?: { id: string; unread: number }[];
  /** The mails that are new in each folder. Some services send just their ids. */
  newStableIds?: Readonly<Record<string, (string | { id: string; sessionId?: string })[]>>;
  updatedStableIds?: string[];
  removedStableIds?: string[];
  affectedSessionIds?: string[];
  refreshSignatures?: boolean;
}

/** The ids of the folders and items that changed in a store since a cursor. */
export interface StorageIncrement {
  maxIncrementId: number;
  affectedFolders?: string[];
  updatedItems?: string[];
}

/** One favourite of the navigation. */
export interface NavigationShortcut {
  type: 'folder' | 'tag' | 'unread';
  /** The folder or tag. */
  objectId?: string;
  /** The favourite can't be removed. */
  always?: boolean;
}

/** The favourites of each application; those of the mail stand under "go_mail". */
export interface ShortcutListResponse {
  dataMap?: { go_mail?: NavigationShortcut[]; [app: string]: unknown };
  [field: string]: unknown;
}

/** Which incoming mail the service tags as important, besides the user's own rules. */
export interface ImportantMailInfo {
  enabled: boolean;
  fromVipContacts: boolean;
  /** Needs the organisation's directory. */
  fromManager: boolean;
  onlyToMe: boolean;
  highPriority: boolean;
}
