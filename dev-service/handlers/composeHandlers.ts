/*
 * Turns what a client has composed into drafts and outgoing mail. Saving and forwarding both go
 * through `saveDraft` and answer with the draft's id and its attachments. Sending first settles in
 * whose name the mail goes out and checks its S/MIME settings, and only then hands it to the
 * outbox, which can also recall it by its uuid.
 */
import { z } from 'zod';
import { checkSender } from '../compose/checkSender.ts';
import { checkSmime } from '../compose/checkSmime.ts';
import { composedMail } from '../compose/composedMail.ts';
import { saveDraft } from '../compose/saveDraft.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { delegateOf } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { readSenders } from '../settings/senders.ts';
import { toEml } from '../wire/toEml.ts';
import { toAttachmentEntry } from '../wire/webMailRecords.ts';
import { findMails } from './findMails.ts';
import { type Handlers, handler, jsonText } from './Handler.ts';

const texts = z.array(z.string());

/** Saving drafts, sending mail and calling it back. */
export const composeHandlers: Handlers = {
  MailSaveMail: handler({ mailJsonData: jsonText(composedMail) }, ({ mailJsonData }, call) => {
    const { draft, attachments } = saveDraft(call.mailbox, mailJsonData);
    const owner = call.mailbox.account.email;
    // Files with a `contentId` are left out of the answer's list, though they are still part of
    // the draft.
    const attachList = attachments
      .filter(({ contentId }) => !contentId)
      .map((file) => ({
        ...toAttachmentEntry(file, draft, owner),
        clientId: file.clientId,
      }));
    return { data: { mailId: draft.mailId, attachList } };
  }),

  MailForwardMail: handler(
    { mails: jsonText(texts).optional(), sessions: jsonText(texts).optional() },
    async (parameters, { mailbox }) => {
      const { email, displayName: name } = mailbox.account;
      const mails = findMails(mailbox, parameters);
      // One forbidden mail refuses the whole request, before any file has been uploaded.
      if (mails.some(({ confidentiality }) => confidentiality?.operationForbidden)) {
        throw new ServiceRefusal(
          'mail.forwardForbidden',
          'This confidential mail may not be forwarded.',
        );
      }
      // Each mail becomes an .eml file whose position serves as `clientId`. The conversions run
      // side by side, and `Promise.all` keeps their order.
      const files = mails.map(async (mail, index) => {
        const content = await toEml(mailbox, mail);
        // Characters that file systems reject become underscores: "Re: a/b" is saved as "Re_
        // a_b.eml".
        const fileName = `${mail.subject.replace(/[\\/:*?"<>|]/g, '_')}.eml`;
        return { fileName, tempUrl: mailbox.files.upload(content), clientId: `${index}` };
      });
      const composed = { from: { email, name }, attachList: await Promise.all(files) };
      // Parsing with the schema that client input passes gives `saveDraft` the same shape in both
      // cases.
      const { draft, attachments } = saveDraft(mailbox, composedMail.parse(composed));
      const attachList = attachments.map((file) => toAttachmentEntry(file, draft, email));
      return { data: { mailId: draft.mailId, attachList } };
    },
  ),

  MailSendMail: handler({ mailJsonData: jsonText(composedMail) }, ({ mailJsonData }, call) => {
    const scope = mailJsonData.calendar ? 'calendar' : 'mail';
    // Returns the writer as the actual sender only when the mail goes out on behalf of another,
    // and undefined when they write in their own name.
    const check = (writer: Mailbox, email: string) => {
      const { isOnBehalf } = checkSender(readSenders(call.accounts, writer), email, scope);
      const { email: address, displayName: name } = writer.account;
      return isOnBehalf ? { email: address, name } : undefined;
    };
    // Who is signed in to a colleague's mailbox sends from it with the rights of their own.
    const delegate = call.mailboxOf(delegateOf(call, call) ?? '');
    // The mailbox's own right to the From address is tested first. Only when that names no
    // separate sender is the delegate tested, against the address of the mailbox they have opened.
    const sender =
      check(call.mailbox, mailJsonData.from.email) ??
      (delegate && check(delegate, call.mailbox.account.email));
    checkSmime(call.mailbox, mailJsonData, (email) => Boolean(call.accounts.find(email)));
    const refused = call.outbox.send(call.mailbox, mailJsonData, { sender });
    // Refused recipients are reported in a normal answer; an empty object means there were none.
    return refused.length > 0 ? { fail: refused } : {};
  }),

  CancelDelaySendMail: handler({ uuid: z.string() }, ({ uuid }, { outbox, mailbox }) => ({
    mailId: outbox.recall(mailbox, uuid).mailId,
  })),
};
