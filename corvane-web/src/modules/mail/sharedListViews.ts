export { RouteAccount } from '#web/hooks/index.ts';
export { Detail } from './frame/Detail.tsx';
export { useListData } from './list/data/useListData.ts';
export {
  getMailListQueryParamsByFilterMode,
  MailListFilterConfig,
  shouldModeEnable,
} from './list/filterModes.ts';
export { MailListContainer, MailListPane } from './list/MailListContainer.tsx';
export { useHasReadingColumn, useListPreferences } from './list/useListPreferences.ts';
export { ListNotice } from './list/view/ListNotice.tsx';
export { FileIcon } from './reading/attachments/FileIcon.tsx';
export { useAttachmentDownload } from './reading/attachments/useAttachmentDownload.ts';
export { buildFolderOptions } from './shared/folderSelect/folderOptions.ts';
export { getNavTitle } from './shared/navTitle.ts';
export { useDisplayNames } from './shared/useDisplayNames.ts';
export { useMailAttachPreview } from './shared/useMailAttachPreview.ts';
export { useNavigation } from './shared/useNavigation.ts';
export { NavTitle, useNavTitle } from './shared/useNavTitle.ts';
