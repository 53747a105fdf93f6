import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiMail, CoreApiRecipient } from 'corvane-incremental-sync';
import type { GetMailAttachmentContentStream } from '../attachment/index.ts';
import type { CoreApiMailClient } from '../mailCache/index.ts';

const toAddress = ({ alias, address }: CoreApiRecipient) => ({
  name: alias ?? '',
  address: address ?? '',
});

/** Writes an encrypted mail as a mail file that every program can read. The service has only ciphertext. */
export function createDecryptedMailFile({
  findOneByItemId,
  decryptMail,
  getMailAttachmentContentStream,
}: {
  findOneByItemId: CoreApiMailClient['findOneByItemId'];
  decryptMail(mail: CoreApiMail): Promise<EitherResult<CoreApiMail>>;
  getMailAttachmentContentStream: GetMailAttachmentContentStream;
}) {
  return async (mailId: string): Promise<EitherResult<Readable>> => {
    const found = await findOneByItemId(mailId);
    if (found.isErr()) return found;
    if (!found.value) {
      const code = GlobalErrCode.DESKTOP_DOWNLOAD_COREAPI_MAIL_NOT_FOUND;
      return err({ code, reason: 'mail not found' });
    }
    const decrypted = await decryptMail(found.value);
    if (decrypted.isErr()) return decrypted;
    const mail = decrypted.value;

    const attachments = [];
    for (const file of [...(mail.attachList ?? []), ...(mail.resourceList ?? [])]) {
      const stream = await getMailAttachmentContentStream(mail, file);
      if (stream.isErr()) return stream;
      const cid = file.contentId || undefined;
      attachments.push({ filename: file.name, cid, content: await buffer(stream.value) });
    }
    const { default: MailComposer } = await import('nodemailer/lib/mail-composer');
    const composed = new MailComposer({
      subject: mail.subject,
      from: toAddress(mail.from),
      to: mail.to?.map(toAddress),
      cc: mail.cc?.map(toAddress),
      bcc: mail.bcc?.map(toAddress),
      replyTo: mail.replyTos?.map(toAddress),
      date: new Date(mail.date),
      messageId: mail.messageId,
      text: mail.bodyPlain,
      html: mail.bodyHTML,
      attachments,
      disableFileAccess: true,
      disableUrlAccess: true,
    }).compile();
    composed.keepBcc = true;
    return ok(composed.createReadStream());
  };
}
