/*
 * Turns compose requests into drafts and outgoing mail. Saving and forwarding both end in
 * saveDraft() and answer with the draft's id and attachment entries, while sending and recalling
 * go through the outbox. Mail that arrives as JSON text and mail built here for forwarding pass
 * the same composedMail schema.
 */
import { z } from 'zod';
import { composedMail } from '../compose/composedMail.ts';
import { saveDraft } from '../compose/saveDraft.ts';
import { toEml } from '../wire/toEml.ts';
import { toAttachmentEntry } from '../wire/webMailRecords.ts';
import { type Answers, answer, jsonText } from './Answer.ts';
import { findMails } from './findMails.ts';

const texts = z.array(z.string());

/** Saving drafts, sending mail and calling it back. */
export const composeAnswers: Answers = {
  MailSaveMail: answer({ mailJsonData: jsonText(composedMail) }, ({ mailJsonData }, call) => {
    const { draft, attachments } = saveDraft(call.mailbox, mailJsonData);
    const owner = call.mailbox.account.email;
    const attachList = attachments.map((file) => ({
      ...toAttachmentEntry(file, draft, owner),
      clientId: file.clientId,
    }));
    return { data: { mailId: draft.mailId, attachList } };
  }),

  MailForwardMail: answer(
    { mails: jsonText(texts).optional(), sessions: jsonText(texts).optional() },
    async (asked, { mailbox }) => {
      const { email, displayName: name } = mailbox.account;
      const files = findMails(mailbox, asked).map(async (mail, index) => {
        const content = await toEml(mailbox, mail);
        // Characters that Windows forbids in file names become underscores: “Re: Plan” gives “Re_
        // Plan.eml”.
        const fileName = `${mail.subject.replace(/[\\/:*?"<>|]/g, '_')}.eml`;
        return { fileName, tempUrl: mailbox.files.upload(content), clientId: `${index}` };
      });
      // The uploads must be finished before the draft is saved, since it refers to them by
      // tempUrl. Promise.all() keeps the order of the mails.
      const composed = { from: { email, name }, attachList: await Promise.all(files) };
      const { draft, attachments } = saveDraft(mailbox, composedMail.parse(composed));
      const attachList = attachments.map((file) => toAttachmentEntry(file, draft, email));
      return { data: { mailId: draft.mailId, attachList } };
    },
  ),

  MailSendMail: answer({ mailJsonData: jsonText(composedMail) }, ({ mailJsonData }, call) => {
    const refused = call.outbox.send(call.mailbox, mailJsonData);
    // The fail field is present only if something was refused.
    return refused.length > 0 ? { fail: refused } : {};
  }),

  CancelDelaySendMail: answer({ uuid: z.string() }, ({ uuid }, { outbox, mailbox }) => ({
    mailId: outbox.recall(mailbox, uuid).mailId,
  })),
};
