import { MailNavType } from 'corvane-interface';
import type { MailAddressTerms } from 'corvane-request-routes';
import { SystemSearchConfigs, SystemSearchIds } from '../../constants/index.ts';
import type { MailListQueryDateRange } from './dateRange.ts';

export type MailSearchField = 'Subject' | 'MailBody' | 'MailAttachment';

/** What a mail or conversation list shows. A field that is undefined counts as absent. */
export interface MailListQueryParams {
  folderId?: string;
  tagId?: string;
  flagId?: string;
  hasRead?: boolean;
  /** Leaves out the folders of `NotEffectiveFolderIds`. */
  onlyEffectiveFolder?: boolean;
  /** Treats the list as a search even when it names only one folder, tag or flag. */
  forceUseSearch?: boolean;
  /** Without a field list, all fields are searched. */
  keywordParams?: { keyword: string; searchFieldList?: readonly MailSearchField[] };
  dateRange?: MailListQueryDateRange;
  fromEmailAddrList?: readonly string[];
  toEmailAddrList?: readonly string[];
  /** Correspondents, whether they sent or received the mail. */
  chatEmailAddrList?: readonly string[];
  addressTerms?: MailAddressTerms;
  hasAttachment?: boolean;
}

export function convertNavItemToQueryParams({
  type,
  id,
}: {
  type: MailNavType;
  id: string;
}): MailListQueryParams {
  if (type === MailNavType.Folder) return { folderId: id };
  if (type === MailNavType.Tag) return { tagId: id };
  if (type === MailNavType.Flag) return { flagId: id };
  const isUnread = type === MailNavType.SysSearch && id === SystemSearchIds.unread;
  return isUnread ? { ...SystemSearchConfigs[SystemSearchIds.unread] } : {};
}

/** False only for the plain list of one folder, tag or flag. */
export function isMailListSearchMode({ forceUseSearch, ...params }: MailListQueryParams): boolean {
  const [field = '', ...others] = presentFields(params);
  return (
    Boolean(forceUseSearch) || others.length > 0 || !['folderId', 'tagId', 'flagId'].includes(field)
  );
}

/** Whether a pushed increment alone tells which newly arrived mail belongs in the list. */
export function canMatchNewMailLocally(params: MailListQueryParams): boolean {
  const { folderId, hasRead, onlyEffectiveFolder, forceUseSearch, ...rest } = params;
  if (forceUseSearch || hasRead) return false;
  return Boolean(folderId || onlyEffectiveFolder) && presentFields(rest).length === 0;
}

function presentFields(params: MailListQueryParams): string[] {
  return Object.entries(params).flatMap(([field, value]) => (value == null ? [] : [field]));
}
