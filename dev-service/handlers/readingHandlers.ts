/*
 * Loads single mails, sessions and password-protected mail, works out reply-all recipients, and
 * reports what became of sent mail. Mail details are built by `toMailDetail`, in most cases
 * through `describe`, which adds the stored body. Delivery reports come in two depths:
 * `describeDeliveries` passes on the stored status, while `describeTrackedDelivery` also looks
 * into the recipient's mailbox to tell read from unread. Apart from marking a protected mail as
 * opened, the handlers change nothing themselves.
 */
import { CorvaneMailSendStatus, RecipientTypeConst } from 'corvane-interface';
import { type Person, personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { findByEmail } from '../directory/directory.ts';
import type { Delivery, Mail } from '../mailbox/Mail.ts';
import { protectedText } from '../mailbox/protectedText.ts';
import { readSenders } from '../settings/senders.ts';
import { toDisplayTime } from '../wire/toDisplayTime.ts';
import { toMailDetail, toSendStatus } from '../wire/webMailRecords.ts';
import { findMail, findRecipientCopy } from './findMails.ts';
import { type Call, type Handlers, handler, jsonText, number } from './Handler.ts';
import { readSettingsV2 } from './settingsV2Handlers.ts';

/**
 * Shared by two routes. An unknown id yields an empty object, not a refusal.
 */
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
    // Serves as the test for an unknown session. Without the early return, `every` would report an
    // empty session as read.
    const [latest] = mails;
    if (!latest) return {};
    const mailList = mails.map((mail) => describe(mail, call));
    const read = mails.every(({ isRead }) => isRead);
    return { session: { mailList, read, encSummary: mailList[0]?.encSummary } };
  }),

  MailLoadConfidentialMail: handler({ h: z.string(), c: z.string() }, ({ h, c }, call) => {
    // A missing or malformed record leaves `text` undefined. Its password then cannot equal the
    // string `c`, so the client gets the same message as for a wrong password.
    const { data: text } = protectedText.safeParse(call.mailbox.records.read(`confidential:${h}`));
    if (text?.password !== c) {
      return { errorMessage: call.sampleLanguage.say('The password is not correct.') };
    }
    const mail = call.mailbox.mails.byId(text.id);
    if (!mail) return {};
    // Written after both the password and the mail have been checked, so a failed attempt does not
    // count as opened.
    call.mailbox.records.write(`confidential:${h}`, { ...text, isOpened: true });
    const { isHtml, body } = text;
    // The body and its format come from the protected record and replace those of the mail itself.
    return { data: toMailDetail({ ...mail, isHtml }, body, call.mailbox.account.email) };
  }),

  GatewayLoadMail: handler(
    { param: z.object({ mailId: z.string() }) },
    ({ param }, { mailbox }) => {
      const { id, mailId } = findMail(mailbox, param.mailId);
      // The stable id is the mail's numeric id as text; `MailGetMailIdByStableMimeId` makes the
      // way back to the `mailId`.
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

  MailGetReplyAllReceipients: handler({ mailId: z.string() }, ({ mailId }, call) => {
    const { from, replyTo, to, cc } = findMail(call.mailbox, mailId);
    // A group that the user may send from still has other members.
    const own = readSenders(call.accounts, call.mailbox).alias.filter(
      ({ email }) => !call.mailGroups.find(email),
    );
    // Starts with the user's own addresses, so these drop out of all three lists below.
    const seen = new Set(own.map(({ email }) => email.toLowerCase()));
    // `Set.add` returns the set, which is truthy, so the second operand marks an address as seen
    // and keeps the person in one step.
    const takeUnseen = (people: Person[]) =>
      people.filter(({ email }) => !seen.has(email.toLowerCase()) && seen.add(email.toLowerCase()));
    // An empty reply-to list counts as none and falls back to the sender.
    const authors = replyTo?.length ? replyTo : [from];
    // The order matters: an address is kept in the first list that holds it. For a mail from Ann
    // to the user and Bob, with Bob also in copy, this gives Ann, Bob and an empty third list.
    const [writers, addressees, copied] = [takeUnseen(authors), takeUnseen(to), takeUnseen(cc)];
    // A note to oneself has nobody else to reply to.
    const hasOthers = writers.length + addressees.length + copied.length > 0;
    // In TO2CC mode the writers stay in To and everybody else moves to Cc. That needs at least one
    // writer: in a reply to one's own mail To would be empty, so the usual split applies.
    const { replyAllMode } = readSettingsV2(call.mailbox);
    const [toRecipients, ccRecipients] =
      replyAllMode === 'TO2CC' && writers.length > 0
        ? [writers, [...addressees, ...copied]]
        : [hasOthers ? [...writers, ...addressees] : authors, copied];
    return { message: { toRecipients, ccRecipients, bccRecipients: [] } };
  }),

  MailGetMailSendStatus: handler({ mails: jsonText(z.array(z.string())) }, ({ mails }, call) => {
    const found = mails.map((mailId) => describeDeliveries(mailId, call));
    // Keyed by mail id, so an id given twice yields one entry.
    return { dataMap: Object.fromEntries(found.map((status) => [status.mailId, status])) };
  }),

  MailGetEnvMailSendStatus: handler(
    { mailId: z.string(), mailGroup: z.string().optional() },
    ({ mailId, mailGroup }, call) => {
      const mail = findMail(call.mailbox, mailId);
      const sendStatusList = mailGroup
        ? describeGroupDeliveries(mail, mailGroup, call)
        : describeAddressees(mail, call);
      return { dataMap: { [mailId]: { mailId, sendStatusList, eof: true } } };
    },
  ),
};

function describe(mail: Mail, { mailbox }: Call) {
  return toMailDetail(mail, mailbox.mails.bodyOf(mail), mailbox.account.email);
}

function describeDelivery({ recipient, status, time }: Delivery, call: Call) {
  return {
    recipient: personToProfile(recipient),
    status,
    clientExtraInfo: { encDisplayTime: toDisplayTime(time, call) },
  };
}

function describeDeliveries(mailId: string, call: Call) {
  const mail = findMail(call.mailbox, mailId);
  const sendStatusList = (mail.deliveries ?? []).map((delivery) =>
    describeDelivery(delivery, call),
  );
  return { mailId, sendStatusList, sendStatus: toSendStatus(mail) };
}

/** Mail that was delivered here also has a read status. */
function describeTrackedDelivery(mail: Mail, delivery: Delivery, call: Call) {
  const { DeliveriedInside, HasRead, HasNotRead } = CorvaneMailSendStatus;
  // A copy is looked up just for deliveries inside the service. Without one, the stored status
  // stands.
  const copy =
    delivery.status === DeliveriedInside && findRecipientCopy(call, mail, delivery.recipient);
  return describeDelivery(
    copy ? { ...delivery, status: copy.isRead ? HasRead : HasNotRead } : delivery,
    call,
  );
}

/** One entry for each recipient that the sender entered; a mail group stands for its members. */
function describeAddressees(mail: Mail, call: Call) {
  const { deliveries = [], to, cc, bcc, date } = mail;
  // Keyed by lower-case address, so someone entered in both To and Cc gets one entry.
  const addressees = new Map([...to, ...cc, ...bcc].map((one) => [one.email.toLowerCase(), one]));
  return [...addressees.values()].flatMap(({ email }) => {
    const delivery = deliveries.find((one) => findByEmail([one.recipient], email));
    // A delivery to the address itself takes precedence. Failing that, a mail group gets a single
    // entry dated with the mail's own date, and an address that is neither is left out.
    if (delivery) return describeTrackedDelivery(mail, delivery, call);
    const group = call.mailGroups.find(email);
    if (!group) return [];
    const status = CorvaneMailSendStatus.MailGroupSplitted;
    const entry = describeDelivery({ recipient: group, status, time: date }, call);
    return { ...entry, recipient: { ...entry.recipient, type: RecipientTypeConst.MailGroup } };
  });
}

function describeGroupDeliveries(mail: Mail, email: string, call: Call) {
  const group = { name: '', email };
  // The group is resolved for the mail's sender, with approval taken as given. If nothing comes
  // back, the member list is empty and no delivery matches.
  const members = call.mailGroups.resolve(group, mail.from.email, { isApproved: true }) ?? [];
  // Starts from the deliveries, so a member without a delivery for this mail does not appear.
  return (mail.deliveries ?? [])
    .filter(({ recipient }) => findByEmail(members, recipient.email))
    .map((delivery) => describeTrackedDelivery(mail, delivery, call));
}
