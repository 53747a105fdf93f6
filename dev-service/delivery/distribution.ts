/*
 * Plans what becomes of a mail at its recipients, puts it into their mailboxes and handles mail to
 * groups that want a review. `planDeliveries` supplies the statuses that `holdForReview` acts on.
 * The latter stores the sent mail in the sender's records by message id, and `finishGroupReview`
 * reads it back there, so holding has to come first. An approval then passes through the same
 * planning, delivering and holding steps again, but just for the recipients it adds.
 */
import { randomUUID } from 'node:crypto';
import { CorvaneMailSendStatus } from 'corvane-interface';
import { domainOf, type Person } from 'corvane-spec';
import { findByEmail, isInDirectory } from '../directory/directory.ts';
import { type HeldMail, readHeldMails, writeHeldMails } from '../mailbox/heldMails.ts';
import type { Delivery, MailContent, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { type GroupRecipient, reviewersOf } from '../people/MailGroupStore.ts';
import { html } from '../signIn/html.ts';
import type { PostOffice } from './PostOffice.ts';

const { DeliveriedInside, DeliveriedOutside, MailGroupRejected, Rejected, WaitApproval } =
  CorvaneMailSendStatus;

interface Network {
  mailboxOf(email: string): Mailbox | undefined;
  postOffice: PostOffice;
}

/** A mail that has left its sender. */
interface SentMail {
  mail: NewMail;
  password?: string;
  /** The sender's copy, which shows what became of the mail. */
  copyId?: number;
  deliveries: Delivery[];
}

const recordOf = (messageId: string) => `inReview:${messageId}`;

/** What will become of a mail at each recipient, with mail groups replaced by their members. */
export function planDeliveries(
  { mailboxOf }: Pick<Network, 'mailboxOf'>,
  { mailGroups }: Mailbox,
  { from }: Pick<MailContent, 'from'>,
  addressees: readonly Person[],
  { isApproved = false } = {},
): Delivery[] {
  const recipients = new Map<string, GroupRecipient>();
  for (const person of addressees) {
    // A group that refuses the sender stays unresolved, and is rejected like an unknown address.
    const members = mailGroups.resolve(person, from.email, { isApproved }) ?? [person];
    // Keyed by lower-case address, so somebody addressed directly and through a group gets one
    // delivery. The later entry wins but keeps the first one's position.
    for (const member of members) recipients.set(member.email.toLowerCase(), member);
  }
  const time = Date.now();
  return [...recipients.values()].map(({ needsReview, ...recipient }) => {
    if (needsReview) return { recipient, time, status: WaitApproval };
    const { email } = recipient;
    const isOwnDomain = domainOf(email) === domainOf(from.email);
    const isKnown = mailboxOf(email) !== undefined || isInDirectory(email);
    // With a sender at a.example, an unknown address at a.example is rejected, while an unknown
    // one at b.example counts as delivered outside. A room or colleague from the directory counts
    // as inside even without a mailbox.
    const status = isKnown ? DeliveriedInside : isOwnDomain ? Rejected : DeliveriedOutside;
    return { recipient, time, status };
  });
}

export function deliverToMailboxes(
  { mailboxOf, postOffice }: Network,
  { mail, password, copyId, deliveries }: SentMail,
): void {
  const owner = mail.sender?.email ?? mail.from.email;
  const copy = copyId === undefined ? undefined : mailboxOf(owner)?.mails.byId(copyId);
  const confidentialCopy =
    password === undefined ? undefined : { owner, mailId: copy?.mailId ?? '' };
  for (const { recipient } of deliveries) {
    const inbox = mailboxOf(recipient.email);
    // Having a mailbox here decides, not the status: outside addresses and directory entries
    // without a mailbox are passed over.
    if (!inbox) continue;
    // With `separatedSend` each recipient sees just themselves. Otherwise `to` and `cc` stay as
    // sent, and `bcc` is cut down to this recipient so that nobody learns of the other hidden
    // ones.
    const recipients = mail.separatedSend
      ? { to: [recipient], cc: [], bcc: [] }
      : { bcc: mail.bcc.filter(({ email }) => findByEmail([recipient], email)) };
    postOffice.receive(inbox, { ...mail, ...recipients, confidentialCopy }, { password });
  }
}

/** Puts the mail before the reviewers of each group among `deliveries` that wants to approve it. */
export function holdForReview(
  { mailboxOf, postOffice }: Network,
  sender: Mailbox,
  sent: SentMail,
  deliveries = sent.deliveries,
): void {
  const { from, subject, body, isHtml, attachments, messageId } = sent.mail;
  const markup = isHtml ? body : html`<pre>${body}</pre>`.markup;
  const isLocked = sent.password !== undefined;
  for (const { recipient, status, time } of deliveries) {
    if (status !== WaitApproval) continue;
    // Stores the whole mail, not just the `deliveries` of this call, because `finishGroupReview`
    // rebuilds the full list from it.
    sender.records.write(recordOf(messageId), sent);
    const group = sender.mailGroups.require(recipient.email);
    const reviewers = reviewersOf(group).map(({ email }) => email);
    // One held mail with one id goes to all reviewers, which lets `finishGroupReview` find and
    // replace every copy by that id.
    const held: HeldMail = {
      id: `held-${randomUUID()}`,
      from,
      subject,
      attachments,
      date: time,
      to: [recipient],
      body: isLocked ? '<p>This mail is protected with a password.</p>' : markup,
      rule: `Mail to ${group.name}`,
      groupMail: { sender: sender.account.email, messageId, reviewers },
    };
    // The empty array makes `flatMap` drop reviewers who have no mailbox here.
    for (const mailbox of reviewers.flatMap((email) => mailboxOf(email) ?? [])) {
      writeHeldMails(mailbox, [...readHeldMails(mailbox), held]);
    }
    const request = html`<p>${from.name || from.email} has sent “${subject}” to ${group.name}, which needs a review.</p>
      <p><a id="bodyMailAuditPass" href="#" _mailId="${held.id}">Approve</a>
      <a id="bodyMailAuditReject" href="#" _mailId="${held.id}">Reject</a></p>`;
    for (const email of reviewers) postOffice.notify(email, `To review: ${subject}`, request);
  }
}

/** Carries out the first review of a mail to a group; it settles the other reviewers' copies. */
export function finishGroupReview(network: Network, held: HeldMail): void {
  const { groupMail, review, to: groups } = held;
  const sender = groupMail && network.mailboxOf(groupMail.sender);
  // `review` has to be filled in before the call. Without it, or if the sender has no mailbox,
  // nothing changes.
  if (!groupMail || !review || !sender) return;
  for (const mailbox of groupMail.reviewers.flatMap((email) => network.mailboxOf(email) ?? [])) {
    const mails = readHeldMails(mailbox).map((mail) => (mail.id === held.id ? held : mail));
    writeHeldMails(mailbox, mails);
  }

  const record = recordOf(groupMail.messageId);
  const sent = sender.records.read(record) as SentMail;
  // Everything except the groups just reviewed, whose entries are replaced by `added`.
  const others = sent.deliveries.filter(({ recipient }) => !findByEmail(groups, recipient.email));
  const reached = others.map(({ recipient }) => recipient);
  // An approval resolves the groups to members and drops those reached already. If a mail went to
  // Ann and to a group of Ann and Bob, just Bob is added. A rejection keeps the group as a single
  // entry.
  const added: Delivery[] = review.isApproved
    ? planDeliveries(network, sender, sent.mail, groups, { isApproved: true }).filter(
        ({ recipient }) => !findByEmail(reached, recipient.email),
      )
    : groups.map((recipient) => ({ recipient, status: MailGroupRejected, time: review.time }));
  const updated = { ...sent, deliveries: [...others, ...added] };
  // Has to be stored even if nothing else waits: the review of another group in the same mail
  // starts from this record.
  sender.records.write(record, updated);
  // Passing `updated` here would deliver a second time to those who have the mail already.
  deliverToMailboxes(network, { ...sent, deliveries: added });
  // Among the added recipients there may be some that wait for approval themselves.
  holdForReview(network, sender, updated, added);

  const copy = sent.copyId === undefined ? undefined : sender.mails.byId(sent.copyId);
  if (copy) sender.mails.changeContent(copy, { deliveries: updated.deliveries });
  if (!review.isApproved) {
    const names = groups.map(({ name, email }) => name || email).join(', ');
    const text = html`<p>${review.reviewer} has rejected your mail to ${names}.</p>`;
    network.postOffice.notify(groupMail.sender, `Not delivered: ${held.subject}`, text);
  }
}
