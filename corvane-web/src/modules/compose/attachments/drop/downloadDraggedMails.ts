import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { MailItemType } from 'corvane-interface';
import type { CoreSDK } from '#web/hooks/index.ts';
import type { MailDragData } from '#web/modules/mail/index.ts';

export const maxDroppedMails = 20;

const failure = (reason: string, cause?: unknown) =>
  err({ code: GlobalErrCode.DOWNLOAD_FILE_FROM_REMOTE_FAILED, reason, cause });

const tooManyMails = () =>
  err({
    code: GlobalErrCode.ATTACHMENT_UPLOAD_ATTACHMENT_COUNT_EXCEEDED,
    reason: 'Too many mails.',
  });

async function listMailIds({
  sdk,
  actionTarget,
}: MailDragData): Promise<EitherResult<readonly string[]>> {
  const { type, ids, queryParams } = actionTarget;
  if (queryParams || ids.length > maxDroppedMails) return tooManyMails();
  if (type === MailItemType.mail) return ok(ids);
  const mailIds = await sdk.mailSDK.listSharedMailIds(ids);
  return mailIds.isOk() && mailIds.value.length > maxDroppedMails ? tooManyMails() : mailIds;
}

async function downloadMail(sdk: CoreSDK, mailId: string): Promise<EitherResult<File>> {
  const mail = await sdk.requestClient.request('MailLoadMail', { mailId });
  if (mail.isErr()) return mail;
  // A dragged conversation doesn't tell what its mails allow.
  if (mail.value.data?.confidentialityForSave?.operationForbidden) {
    const code = GlobalErrCode.MAIL_COMPOSE_CANNOT_FORWARD_OPERATION_FORBIDDEN_CONFIDENTIAL_MAIL;
    return err({
      code,
      reason: 'The sender of this confidential mail has forbidden forwarding it.',
    });
  }
  if (mail.value.data?.endToEndEncrypted) {
    const code = GlobalErrCode.MAIL_EXPORT_ENCRYPTED_MAIL_UNSUPPORTED;
    return err({ code, reason: 'The recipients could not decrypt the mail.' });
  }
  const subject = mail.value.data?.subject?.replace(/[\\/:*?"<>|]/g, '_').slice(0, 120);
  const fileName = `${subject || 'mail'}.eml`;
  const url = await sdk.mailSDK.getMailDownloadUrl({
    mailId,
    fileName,
    contentDisposition: 'attachment',
  });
  if (url.isErr()) return url;
  const token = await sdk.accessTokenManager.getAccessToken();
  if (token.isErr()) return token;
  try {
    const { apiOrigin } = sdk.accountEndpoint;
    const source = new URL(url.value.url, apiOrigin);
    const isOwn = source.origin === new URL(apiOrigin).origin;
    const response = await fetch(source, {
      headers: isOwn ? { Authorization: `Bearer ${token.value}` } : {},
    });
    if (!response.ok) return failure(`The download failed with status ${response.status}.`);
    return ok(new File([await response.blob()], fileName, { type: 'message/rfc822' }));
  } catch (cause) {
    return failure('The download failed.', cause);
  }
}

/** The dragged mails, or those of the dragged conversations, as .eml files. */
export async function downloadDraggedMails(drag: MailDragData): Promise<EitherResult<File[]>> {
  const mailIds = await listMailIds(drag);
  if (mailIds.isErr()) return mailIds;
  const files: File[] = [];
  for (const file of await Promise.all(mailIds.value.map((id) => downloadMail(drag.sdk, id)))) {
    if (file.isErr()) return file;
    files.push(file.value);
  }
  return ok(files);
}
