import { loadMailListViews } from '#web/modules/mail/index.ts';

/** Only lazily loaded modules may import this one, since it waits for a chunk. */
export const {
  buildFolderOptions,
  Detail,
  FileIcon,
  getMailListQueryParamsByFilterMode,
  getNavTitle,
  ListNotice,
  MailListPane,
  NavTitle,
  RouteAccount,
  shouldModeEnable,
  useAttachmentDownload,
  useDisplayNames,
  useHasReadingColumn,
  useListData,
  useListPreferences,
  useMailAttachPreview,
  useNavigation,
  useNavTitle,
} = await loadMailListViews();
