import { MailNavNameLengthLimit } from 'corvane-core-sdk/constants';
import { type BasicError, GlobalErrCode } from 'corvane-err-utils';
import type { TFunction } from 'i18next';

/** Says why a tag couldn't be created. */
export function handleCreateTagError({ code, message }: BasicError, t: TFunction): string {
  if (code === GlobalErrCode.MAIL_NAV_NAME_EMPTY) return t('mail.tag.name.empty');
  if (code === GlobalErrCode.MAIL_NAV_NAME_LENGTH_EXCEED) {
    return t('mail.tag.name.tooLong', { limit: MailNavNameLengthLimit });
  }
  return message || t('mail.tag.create.failed');
}
