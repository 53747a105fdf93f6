import { z } from 'zod';
import { composedMail } from '../compose/composedMail.ts';
import { saveDraft } from '../compose/saveDraft.ts';
import { toAttachmentEntry } from '../wire/webMailRecords.ts';
import { type Answers, answer, jsonText } from './Answer.ts';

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

  MailSendMail: answer({ mailJsonData: jsonText(composedMail) }, ({ mailJsonData }, call) => {
    const refused = call.outbox.send(call.mailbox, mailJsonData);
    return refused.length > 0 ? { fail: refused } : {};
  }),

  CancelDelaySendMail: answer({ uuid: z.string() }, ({ uuid }, { outbox, mailbox }) => ({
    mailId: outbox.recall(mailbox, uuid).mailId,
  })),
};
