import { read, removal, repeatableWrite, webmail, write } from './endpoint.ts';

/** Folders, tags, favourites, and the refresh that keeps them current. */
export const navigationEndpoints = {
  MMSLoadIncrement: read(webmail('mms/loadIncrement')),
  NavigateChangeFolderOrder: repeatableWrite(webmail('navigate/changeFolderOrder'), [
    'folderId',
    'parentId',
  ]),
  NavigateChangeTagColor: repeatableWrite(webmail('navigate/changeTagColor'), ['tagId']),
  NavigateChangeTagOrder: repeatableWrite(webmail('navigate/changeTagOrder')),
  // A second copy would also remove the mail that has come since.
  NavigateClearFolder: write(webmail('navigate/clearFolder')),
  NavigateCreateFolder: write(webmail('navigate/createFolder')),
  NavigateCreateTag: write(webmail('navigate/createTag')),
  NavigateGetIntelligentTagSuggestions: read(webmail('navigate/getIntelligentTagSuggestions')),
  NavigateGetMailNavData: read(webmail('navigate/getMailNavData')),
  NavigateGetShortcutList: read(webmail('navigate/getShortcutList')),
  NavigateGetSystemTags: read(webmail('navigate/getSystemTags')),
  NavigateGetTimerRefreshData: read(webmail('navigate/getTimerRefreshData')),
  NavigateInitSystemTags: write(webmail('navigate/initSystemTags')),
  NavigateMatchSmartTagRule: read(webmail('navigate/matchSmartTagRule')),
  NavigateWriteSmartTagRule: read(webmail('navigate/writeSmartTagRule')),
  NavigateRemoveFolder: removal(webmail('navigate/removeFolder'), ['folderId']),
  NavigateRemoveTag: removal(webmail('navigate/removeTag'), ['tagId']),
  NavigateRenameFolder: repeatableWrite(webmail('navigate/renameFolder'), ['folderId']),
  NavigateRenameTag: repeatableWrite(webmail('navigate/renameTag'), ['tagId']),
  NavigateSaveShortcutList: repeatableWrite(webmail('navigate/saveShortcutList')),
  NavigateSearchSuggestion: read(webmail('navigate/searchSuggestion')),
  NavigateSortFolders: repeatableWrite(webmail('navigate/sortFolders'), ['parentId']),
  NavigateUpdateTag: repeatableWrite(webmail('navigate/updateTag'), ['tagId']),
};
