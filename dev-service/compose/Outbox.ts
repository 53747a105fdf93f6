import type { Database } from 'better-sqlite3';
import { CorvaneMailSendStatus } from 'corvane-interface';
import { deliverToMailboxes, holdForReview, planDeliveries } from '../delivery/distribution.ts';
import type { PostOffice } from '../delivery/PostOffice.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Delivery, Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { linkBigAttachments } from './bigAttachments.ts';
import type { ComposedMail } from './composedMail.ts';
import { findContinuedDraft, refuseSecondSend, rememberSend } from './composeKeys.ts';
import { personalise } from './mailMerge.ts';
import { toNewMail } from './saveDraft.ts';

export const outboxTables = `
  CREATE TABLE delayedSends (
    uuid TEXT PRIMARY KEY,
    account TEXT NOT NULL,
    mail INTEGER NOT NULL,
    keepCopy INTEGER NOT NULL,
    dueAt INTEGER NOT NULL
  );
`;

interface DelayedSend {
  uuid: string;
  account: string;
  mail: number;
  keepCopy: number;
  dueAt: number;
}

/** Sends mail: at once, or after a delay in which it can be recalled. */
export class Outbox {
  private readonly database: Database;
  private readonly mailboxOf: (email: string) => Mailbox | undefined;
  private readonly origin: string;
  private readonly postOffice: PostOffice;
  private readonly deliveryListeners: ((sender: Mailbox, mail: Mail) => void)[] = [];
  private readonly timers = new Map<string, NodeJS.Timeout>();

  /** `mailboxOf` finds the mailbox that receives mail for an address, which may be an alias. */
  constructor(
    database: Database,
    mailboxOf: (email: string) => Mailbox | undefined,
    postOffice: PostOffice,
    origin: string,
  ) {
    this.database = database;
    this.mailboxOf = mailboxOf;
    this.origin = origin;
    this.postOffice = postOffice;
    const waiting = database.prepare<[], DelayedSend>('SELECT * FROM delayedSends').all();
    for (const send of waiting) this.schedule(send);
  }

  /** Sends a composed mail and returns the recipients that the service refuses. */
  send(
    mailbox: Mailbox,
    composed: ComposedMail,
    { isOnBehalf }: { isOnBehalf: boolean },
  ): string[] {
    const { delaySend, saveToSendFolder, mailMergeFileId, confidentiality } = composed;
    refuseSecondSend(mailbox, composed);
    const draft = findContinuedDraft(mailbox, composed);
    checkSendable(composed);
    const { mail: written } = toNewMail(mailbox, composed, draft);
    const { email, displayName: name } = mailbox.account;
    const leaving = {
      ...written,
      folderId: SystemFolder.Hidden,
      ...(isOnBehalf && { sender: { email, name } }),
    };
    const copies = mailMergeFileId ? personalise(mailbox, leaving, mailMergeFileId) : [leaving];
    if (draft) mailbox.mails.remove([draft]);
    rememberSend(mailbox, composed);

    return copies.flatMap((copy) => {
      const mail = mailbox.mails.add(copy);
      mailbox.records.write(`password:${mail.id}`, confidentiality?.password ?? null);
      if (delaySend) this.delay(mailbox, mail, delaySend, saveToSendFolder);
      else this.deliver(mailbox, mail, saveToSendFolder);
      return this.deliveriesOf(mailbox, mail)
        .filter(({ status }) => status === CorvaneMailSendStatus.Rejected)
        .map(({ recipient }) => recipient.email);
    });
  }

  /** Calls the listener for each mail that has left, for as long as the service runs. */
  onDelivered(listener: (sender: Mailbox, mail: Mail) => void): void {
    this.deliveryListeners.push(listener);
  }

  /** Turns a delayed mail back into a draft, as long as it has not left. */
  recall(mailbox: Mailbox, uuid: string): Mail {
    const send = this.take(uuid, mailbox.account.email);
    const mail = send && mailbox.mails.byId(send.mail);
    if (!mail) throw new ServiceRefusal('mail.alreadySent', 'This mail has been sent already.');
    mailbox.mails.move([mail], SystemFolder.Drafts);
    return mailbox.mails.byId(mail.id) ?? mail;
  }

  /** Stops the clocks; what still waits goes out after the next start. */
  dispose(): void {
    for (const timer of this.timers.values()) clearTimeout(timer);
  }

  private delay(
    { account }: Mailbox,
    mail: Mail,
    { uuid, timeInSeconds }: { uuid: string; timeInSeconds: number },
    keepCopy: boolean,
  ): void {
    const dueAt = Date.now() + timeInSeconds * 1000;
    const send = { uuid, account: account.email, mail: mail.id, keepCopy: Number(keepCopy), dueAt };
    this.database
      .prepare('INSERT INTO delayedSends VALUES (@uuid, @account, @mail, @keepCopy, @dueAt)')
      .run(send);
    this.schedule(send);
  }

  private schedule({ uuid, account, dueAt }: DelayedSend): void {
    const timer = setTimeout(
      () => {
        const send = this.take(uuid, account);
        const mailbox = this.mailboxOf(account);
        const mail = send && mailbox?.mails.byId(send.mail);
        if (mailbox && mail) this.deliver(mailbox, mail, send.keepCopy === 1);
      },
      Math.max(0, dueAt - Date.now()),
    );
    this.timers.set(uuid, timer);
  }

  private take(uuid: string, account: string): DelayedSend | undefined {
    clearTimeout(this.timers.get(uuid));
    this.timers.delete(uuid);
    return this.database
      .prepare<unknown[], DelayedSend>(
        'DELETE FROM delayedSends WHERE uuid = ? AND account = ? RETURNING *',
      )
      .get(uuid, account);
  }

  private deliver(mailbox: Mailbox, mail: Mail, keepCopy: boolean): void {
    const deliveries = this.deliveriesOf(mailbox, mail);
    const whole = { ...mail, body: mailbox.mails.bodyOf(mail), date: Date.now() };
    const sent = linkBigAttachments(mailbox, whole, this.origin);
    const stored = mailbox.records.read(`password:${mail.id}`);
    const password = typeof stored === 'string' ? stored : undefined;
    const network = { mailboxOf: this.mailboxOf, postOffice: this.postOffice };
    const leaving = { mail: sent, password, deliveries };
    deliverToMailboxes(network, leaving);
    const copy = this.postOffice.noteSent(
      mailbox,
      { ...sent, deliveries, isRead: true, folderId: SystemFolder.Sent },
      { isConfidential: password !== undefined },
    );
    const headers = { ...sent.headers, ...(mail.sender && { 'x-tervix-self-onbehalf': '1' }) };
    const copyId = keepCopy
      ? mailbox.mails.add({ ...copy, headers, asksForReceipt: false }).id
      : undefined;
    holdForReview(network, mailbox, { ...leaving, copyId });
    mailbox.mails.remove([mail]);
    markOriginal(mailbox, mail);
    for (const listener of this.deliveryListeners) listener(mailbox, mail);
  }

  private deliveriesOf(mailbox: Mailbox, mail: Mail): Delivery[] {
    const addressees = [...mail.to, ...mail.cc, ...mail.bcc];
    return planDeliveries({ mailboxOf: this.mailboxOf }, mailbox, mail, addressees);
  }
}

function checkSendable(mail: ComposedMail): void {
  const { to, cc, bcc, mailMergeFileId, delaySend, confidentiality } = mail;
  if (!mailMergeFileId && to.length + cc.length + bcc.length === 0) {
    throw new ServiceRefusal('mail.noRecipients', 'Please add at least one recipient.');
  }
  if (mailMergeFileId && delaySend) {
    throw new ServiceRefusal('mailMerge.delayed', 'A mail merge cannot be sent with a delay.');
  }
  if (confidentiality?.passwordProtected && !confidentiality.password) {
    throw new ServiceRefusal(
      'mail.passwordMissing',
      'Please enter the password of this mail again.',
    );
  }
}

function markOriginal({ mails }: Mailbox, { headers = {} }: Mail): void {
  const replied = mails.findMoved(headers['x-tervix-replied-mail'] ?? '');
  const forwarded = mails.findMoved(headers['x-tervix-forwarded-mail'] ?? '');
  if (replied) mails.mark([replied], { isReplied: true });
  if (forwarded) mails.mark([forwarded], { isForwarded: true });
}
