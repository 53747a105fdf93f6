import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';

const keysByCode = new Map<string, ParseKeys>([
  [GlobalErrCode.MAIL_FOLDER_NAME_EXISTED, 'mail.folder.err.name.exist'],
  [GlobalErrCode.MAIL_NAV_NAME_LENGTH_EXCEED, 'mail.folder.err.name.toolong'],
  [GlobalErrCode.MAIL_NAV_NAME_EMPTY, 'misctext.name.empty.err'],
]);

/** Says what is wrong with a folder's name; undefined for errors of other kinds. */
export const getFolderNameErrorKey = ({ code }: BasicError) => keysByCode.get(code);
