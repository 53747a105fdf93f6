import type { ParsedMail } from 'corvane-mime';
import type { MailActionMessage } from '#common/bridge/app.ts';

/** The mail as the main window needs it for a reply or a forward. */
export function toMailActionMessage(mail: ParsedMail): MailActionMessage {
  return {
    mailId: '',
    subject: mail.subject,
    from: mail.from,
    toRecipients: mail.to,
    ccRecipients: mail.cc,
    bccRecipients: mail.bcc,
    replyTo: mail.replyTo,
    sentDateTime: mail.date === undefined ? '' : new Date(mail.date).toISOString(),
    body: mail.isHtml ? { bodyHtml: mail.body } : { bodyText: mail.body },
    blocksRemoteContent: true,
    inlineResources: mail.attachments.flatMap(({ contentId, contentType, data }) =>
      contentId ? { cid: contentId, contentType, data } : [],
    ),
    attachments: mail.attachments.flatMap(({ contentId, name, data }) =>
      contentId ? [] : { name, data },
    ),
  };
}
