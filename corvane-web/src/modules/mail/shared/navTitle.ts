import type { NavigationValue } from 'corvane-core-sdk';
import {
  getSysFlagNameById,
  getSysFolderNameById,
  getSysSearchNameById,
  getSysTagNameById,
} from 'corvane-core-sdk/constants';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { MailNavType } from 'corvane-interface';
import type { ParseKeys, TFunction } from 'i18next';

export interface NavTitleParams {
  navType: MailNavType;
  navId?: string;
  defaultTitle?: string;
}

const getSystemName = {
  [MailNavType.Folder]: getSysFolderNameById,
  [MailNavType.Flag]: getSysFlagNameById,
  [MailNavType.Tag]: getSysTagNameById,
  [MailNavType.SysSearch]: getSysSearchNameById,
};

/** The translation key of a system folder, flag, tag or search; an error for any other item. */
export function getSysMailNavTitleI18nKey(item: NavTitleParams): EitherResult<ParseKeys> {
  const name = getSystemName[item.navType](item.navId ?? '');
  if (name) return ok(`mail.nav.system.${name}` as const);
  return err({
    code: GlobalErrCode.MAIL_GET_NAV_INFO_FROM_PATH_ERROR,
    reason: `The ${item.navType} ${item.navId} is no system item.`,
  });
}

export function getNavTitle(
  { navType, navId, defaultTitle = '' }: NavTitleParams,
  { foldersIdMap, tagsIdMap }: Pick<NavigationValue, 'foldersIdMap' | 'tagsIdMap'>,
  t: TFunction,
): string {
  if (!navId) return defaultTitle;
  const systemKey = getSysMailNavTitleI18nKey({ navType, navId });
  if (systemKey.isOk()) return t(systemKey.value);
  if (navType !== MailNavType.Folder && navType !== MailNavType.Tag) return defaultTitle;
  const item = (navType === MailNavType.Folder ? foldersIdMap : tagsIdMap)[navId];
  if (!item) return defaultTitle;
  return item.name.trim() ? item.name : t('misctext.name.none');
}
