import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { MailNavNameLengthLimit } from '../constants/index.ts';

/** Checks the name of a folder or tag, ignoring white space at its ends. */
export function checkNameLength(name: string): EitherResult<undefined> {
  const { length } = name.trim();
  if (length === 0)
    return err({ code: GlobalErrCode.MAIL_NAV_NAME_EMPTY, reason: 'name after trim is empty' });
  if (length <= MailNavNameLengthLimit) return ok();
  return err({
    code: GlobalErrCode.MAIL_NAV_NAME_LENGTH_EXCEED,
    reason: `length of name: ${name} is greater than ${MailNavNameLengthLimit}`,
  });
}
