/*
 * Composes a stored mail with nodemailer, reading its body and attached files from the mailbox.
 * The content ids are passed along so that "cid:" references in an HTML body still find their
 * pictures.
 */
import type { Person } from 'corvane-spec';
import MailComposer from 'nodemailer/lib/mail-composer';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';

/** Writes a whole mail as an .eml file. */
export function toEml({ files, mails }: Mailbox, mail: Mail): Promise<Buffer> {
  const body = mails.bodyOf(mail);
  return new MailComposer({
    from: toAddress(mail.from),
    to: mail.to.map(toAddress),
    cc: mail.cc.map(toAddress),
    subject: mail.subject,
    date: new Date(mail.date),
    messageId: mail.messageId,
    headers: mail.headers,
    [mail.isHtml ? 'html' : 'text']: body,
    attachments: mail.attachments.map(({ name, fileId, contentId }) => ({
      filename: name,
      content: files.read(fileId),
      cid: contentId,
    })),
  })
    .compile()
    .build();
}

/**
 * Nodemailer expects the email under "address".
 */
function toAddress({ name, email }: Person) {
  return { name, address: email };
}
