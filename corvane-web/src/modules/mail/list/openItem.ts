/*
 * Decides whether a list row opens as a conversation or as a single mail, and returns an error
 * result instead of throwing when the ids allow neither.
 */
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { MailItemType } from 'corvane-interface';
import { isFolderSupportSessionMode } from '#web/service/mailList/index.ts';
import type { MailDetailPath } from '../routes/index.ts';

export type MailListItemCallbackData = { mailId?: string; sessionId?: string; folderId?: string };

export type OpenItemParam = Omit<MailDetailPath, 'accountId'>;

export function convertMailListItemCallbackDataToOpenItemParam(
  { mailId, sessionId, folderId }: MailListItemCallbackData,
  isSessionMode: boolean,
  folders: readonly { id: string; topParentId?: string }[],
): EitherResult<OpenItemParam> {
  // Without a mailId the folder isn't asked, since the conversation is all that could be opened.
  // With both ids, a folder that doesn't support session mode falls through to the single mail.
  if (
    isSessionMode &&
    sessionId &&
    (!mailId || isFolderSupportSessionMode(folderId, { folders }))
  ) {
    return ok({ id: sessionId, type: MailItemType.session, locateMailId: mailId });
  }
  if (mailId) {
    const isDraftMail = folderId === SystemFolderIds.draft;
    return ok({ id: mailId, type: MailItemType.mail, isDraftMail });
  }
  return err({
    code: GlobalErrCode.MAIL_OPEN_ITEM_LACK_MAIL_ID,
    reason: `mailId is required, userSettingEnableSessionMode: ${isSessionMode}, sessionId: ${sessionId}`,
  });
}
