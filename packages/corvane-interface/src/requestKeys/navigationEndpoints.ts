import { read, webmail, write } from './endpoint.ts';

/** Folders, tags, favourites, and the refresh that keeps them current. */
export const navigationEndpoints = {
  MMSLoadIncrement: read(webmail('mms/loadIncrement')),
  NavigateChangeFolderOrder: write(webmail('navigate/changeFolderOrder')),
  NavigateChangeTagColor: write(webmail('navigate/changeTagColor')),
  NavigateChangeTagOrder: write(webmail('navigate/changeTagOrder')),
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
  NavigateRemoveFolder: write(webmail('navigate/removeFolder')),
  NavigateRemoveTag: write(webmail('navigate/removeTag')),
  NavigateRenameFolder: write(webmail('navigate/renameFolder')),
  NavigateRenameTag: write(webmail('navigate/renameTag')),
  NavigateSaveShortcutList: write(webmail('navigate/saveShortcutList')),
  NavigateSearchSuggestion: read(webmail('navigate/searchSuggestion')),
  NavigateSortFolders: write(webmail('navigate/sortFolders')),
  NavigateUpdateTag: write(webmail('navigate/updateTag')),
};
