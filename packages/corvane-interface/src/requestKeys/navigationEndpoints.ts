import { webmail } from './endpoint.ts';

/** Folders, tags, favourites, and the refresh that keeps them current. */
export const navigationEndpoints = {
  MMSLoadIncrement: webmail('mms/loadIncrement'),
  NavigateChangeFolderOrder: webmail('navigate/changeFolderOrder'),
  NavigateChangeTagColor: webmail('navigate/changeTagColor'),
  NavigateChangeTagOrder: webmail('navigate/changeTagOrder'),
  NavigateClearFolder: webmail('navigate/clearFolder'),
  NavigateCreateFolder: webmail('navigate/createFolder'),
  NavigateCreateTag: webmail('navigate/createTag'),
  NavigateGetIntelligentTagSuggestions: webmail('navigate/getIntelligentTagSuggestions'),
  NavigateGetMailNavData: webmail('navigate/getMailNavData'),
  NavigateGetShortcutList: webmail('navigate/getShortcutList'),
  NavigateGetSystemTags: webmail('navigate/getSystemTags'),
  NavigateGetTimerRefreshData: webmail('navigate/getTimerRefreshData'),
  NavigateInitSystemTags: webmail('navigate/initSystemTags'),
  NavigateMatchSmartTag: webmail('navigate/matchSmartTag'),
  NavigateRemoveFolder: webmail('navigate/removeFolder'),
  NavigateRemoveTag: webmail('navigate/removeTag'),
  NavigateRenameFolder: webmail('navigate/renameFolder'),
  NavigateRenameTag: webmail('navigate/renameTag'),
  NavigateSaveShortcutList: webmail('navigate/saveShortcutList'),
  NavigateSearchSuggestion: webmail('navigate/searchSuggestion'),
  NavigateSortFolders: webmail('navigate/sortFolders'),
  NavigateSuggestSmartTagRule: webmail('navigate/suggestSmartTagRule'),
  NavigateUpdateTag: webmail('navigate/updateTag'),
};
