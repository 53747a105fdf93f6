import { z } from 'zod';
import type { Mail } from '../mailbox/Mail.ts';
import { toMailDetail, toSendStatus, toUserProfile } from '../wire/webMailRecords.ts';
import { findMail } from './findMails.ts';
import { type Call, type Handlers, handler, jsonText, number } from './Handler.ts';

/** What a confidential mail keeps behind its password. */
const protectedText = z.object({ id: z.number(), password: z.string(), body: z.string() });

const loadMail = handler({ mailId: z.string() }, ({ mailId }, call) => {
  const mail = call.mailbox.mails.find(mailId);
  return mail ? { data: describe(mail, call) } : {};
});

/** Reading single mails and conversations, and what became of sent mail. */
export const readingHandlers: Handlers = {
  MailLoadMail: loadMail,
  MailGetMailDownloadUrl: loadMail,

  MailLoadSession: handler({ sessionId: z.string() }, ({ sessionId }, call) => {
    const mails = call.mailbox.mails.ofSession(sessionId);
    const [latest] = mails;
    if (!latest) return {};
    const mailList = mails.map((mail) => describe(mail, call));
    const read = mails.every(({ isRead }) => isRead);
    return { session: { mailList, read, encSummary: mailList[0]?.encSummary } };
  }),

  MailLoadConfidentialMail: handler({ h: z.string(), c: z.string() }, ({ h, c }, call) => {
    const { data: text } = protectedText.safeParse(call.mailbox.records.read(`confidential:${h}`));
    if (text?.password !== c) return { errorMessage: 'This password is wrong.' };
    const mail = call.mailbox.mails.byId(text.id);
    return mail ? { data: { ...describe(mail, call), body: text.body } } : {};
  }),

  GatewayLoadMail: handler(
    { param: z.object({ mailId: z.string() }) },
    ({ param }, { mailbox }) => {
      const { id, mailId } = findMail(mailbox, param.mailId);
      return { data: { mailItems: { mailId, stableMimeId: `${id}` } } };
    },
  ),

  MailGetMailIdByStableMimeId: handler(
    { stableMimeId: number },
    ({ stableMimeId }, { mailbox }) => {
      const mail = mailbox.mails.byId(stableMimeId);
      return mail ? { message: { mailId: mail.mailId } } : {};
    },
  ),

  MailGetReplyAllReceipients: handler({ mailId: z.string() }, ({ mailId }, { mailbox }) => {
    const { from, replyTo, to, cc } = findMail(mailbox, mailId);
    const own = mailbox.account.email.toLowerCase();
    const others = (people: typeof to) => people.filter(({ email }) => email.toLowerCase() !== own);
    const toRecipients = others([...(replyTo ?? [from]), ...to]);
    return { message: { toRecipients, ccRecipients: others(cc), bccRecipients: [] } };
  }),

  MailGetMailSendStatus: handler({ mails: jsonText(z.array(z.string())) }, ({ mails }, call) => {
    const found = mails.map((mailId) => describeDeliveries(mailId, call));
    return { dataMap: Object.fromEntries(found.map((status) => [status.mailId, status])) };
  }),

  MailGetEnvMailSendStatus: handler({ mailId: z.string() }, ({ mailId }, call) => ({
    dataMap: { [mailId]: { ...describeDeliveries(mailId, call), eof: true } },
  })),
};

function describe(mail: Mail, { mailbox }: Call) {
  return toMailDetail(mail, mailbox.mails.bodyOf(mail), mailbox.account.email);
}

function describeDeliveries(mailId: string, { mailbox }: Call) {
  const { deliveries = [] } = findMail(mailbox, mailId);
  const sendStatusList = deliveries.map(({ recipient, status, time }) => ({
    recipient: toUserProfile(recipient),
    status,
    clientExtraInfo: { encDisplayTime: new Date(time).toLocaleString('en-GB') },
  }));
  return { mailId, sendStatusList, sendStatus: toSendStatus(findMail(mailbox, mailId)) };
}
