/*
 * Translates navigation items to URL segments and back. System items have fixed names, other
 * folders, flags and tags are written as type and id, and items of an imported mailbox also carry
 * its account. Decoding tries these forms in turn and returns an error if none fits.
 */
import {
  getSysFlagNameById,
  getSysFolderNameById,
  getSysSearchNameById,
  getSysTagNameById,
  SystemFlagIds,
  SystemFolderIds,
  SystemSearchIds,
  SystemTagIds,
} from 'corvane-core-sdk/constants';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { MailNavType } from 'corvane-interface';

/** A folder, tag, flag or built-in search. */
export interface MailNavData {
  type: MailNavType;
  id: string;
  mailboxType?: 'pst';
  /** With `mailboxType`, the id of the imported mailbox. */
  accountId?: string;
}

/**
 * The account id can't contain a hyphen, but the folder id can: "pst-7-folder-1-2" gives account 7
 * and folder "1-2".
 */
const pstFolderNavPattern = /^pst-([^-]+)-folder-(.+)$/s;
/**
 * Splits at the first hyphen, so "folder-a-b/c" keeps "a-b/c" as its id. The `s` flag lets an id
 * contain line breaks.
 */
const navPattern = /^(\w+)-(.+)$/s;
/**
 * Built-in searches are missing because they are written by name, never with an id.
 */
const prefixedTypes = [MailNavType.Folder, MailNavType.Flag, MailNavType.Tag];

/**
 * A map holds no inherited keys, so a path such as "constructor" finds nothing.
 */
const systemItems = new Map<string, MailNavData>(
  (
    [
      [MailNavType.Folder, SystemFolderIds],
      [MailNavType.Flag, SystemFlagIds],
      [MailNavType.Tag, SystemTagIds],
      [MailNavType.SysSearch, SystemSearchIds],
    ] as const
  ).flatMap(([type, ids]) =>
    Object.entries(ids).map(([name, id]) => [name, { type, id }] as const),
  ),
);

/** The URL segment of a navigation item: "inbox", "folder-104", "pst-3-folder-7". */
export function encodeNavDataToPath(item: MailNavData): EitherResult<string> {
  const { type, id, mailboxType, accountId } = item;
  // Comes before the system names, so a folder of an imported mailbox keeps its account even if
  // its id equals that of a system folder.
  if (mailboxType) return ok(`${mailboxType}-${accountId}-${type}-${id}`);
  switch (type) {
    case MailNavType.Folder:
      return ok(getSysFolderNameById(id) ?? `folder-${id}`);
    case MailNavType.Flag:
      return ok(getSysFlagNameById(id) ?? `flag-${id}`);
    case MailNavType.Tag:
      return ok(getSysTagNameById(id) ?? `tag-${id}`);
    case MailNavType.SysSearch:
      // This name decodes to an error: it is no system item and has no hyphen to split at.
      return ok(getSysSearchNameById(id) ?? 'not_exist');
    default:
      return ok('');
  }
}

export function decodePathToNavData(path: string): EitherResult<MailNavData> {
  const systemItem = systemItems.get(path);
  if (systemItem) return ok(systemItem);

  const [, accountId, folderId] = pstFolderNavPattern.exec(path) ?? [];
  if (folderId)
    return ok({ type: MailNavType.Folder, id: folderId, mailboxType: 'pst', accountId });

  const [, word, id] = navPattern.exec(path) ?? [];
  // Turns the matched word into a known type; "drawer-1" fits the pattern but fails here.
  const type = prefixedTypes.find((candidate) => candidate === word);
  if (type && id) return ok({ type, id });
  return err({
    code: GlobalErrCode.MAIL_GET_NAV_INFO_FROM_PATH_ERROR,
    reason: `The path names no navigation item: ${path}`,
  });
}
