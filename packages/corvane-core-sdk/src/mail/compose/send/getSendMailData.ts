import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { escapeHtmlEntities } from 'corvane-utils';
import type { AttachmentPayload } from '../attachments/mailAttachment.ts';
import { type UserFontSetting, userFontSettingToStyle } from '../body/userFontSettingToStyle.ts';
import type { ComposeMailData, SendMailData } from '../sendMailData.ts';

/** The mail as it is saved or sent: with its finished attachments, and in the user's default font. */
export function getSendMailData(
  mailData: ComposeMailData,
  attachments: AttachmentPayload[],
  font: UserFontSetting | undefined,
): EitherResult<SendMailData> {
  const { from, body } = mailData;
  if (!from) {
    const code = GlobalErrCode.MAIL_COMPOSE_MAIL_DATA_FROM_IS_NOT_SET;
    return err({ code, reason: 'Mail data from is not set.' });
  }
  const content =
    font && body.contentType === 'html'
      ? `<div style="${escapeHtmlEntities(userFontSettingToStyle(font))}">${body.content}</div>`
      : body.content;
  return ok({ ...mailData, from, attachments, body: { ...body, content } });
}

/** Drafts and backups never store the password of a confidential mail. */
export function withoutPassword(mail: SendMailData): SendMailData {
  if (mail.confidentialMailConfig?.password === undefined) return mail;
  const { password: _, ...config } = mail.confidentialMailConfig;
  return { ...mail, confidentialMailConfig: { ...config, passwordProtected: true } };
}
