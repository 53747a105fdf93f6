import type { Database } from 'better-sqlite3';
import { CorvaneMailSendStatus } from 'corvane-interface';
import { domainOf } from '../mailbox/domainOf.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Delivery, Mail, Person } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { ComposedMail } from './composedMail.ts';
import { toNewMail } from './saveDraft.ts';
import { takeAttachments } from './takeAttachments.ts';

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
  private readonly timers = new Map<string, NodeJS.Timeout>();

  constructor(database: Database, mailboxOf: (email: string) => Mailbox | undefined) {
    this.database = database;
    this.mailboxOf = mailboxOf;
    const waiting = database.prepare<[], DelayedSend>('SELECT * FROM delayedSends').all();
    for (const send of waiting) this.schedule(send);
  }

  /** Takes a composed mail and returns the recipients that the service refuses. */
  send(mailbox: Mailbox, composed: ComposedMail): string[] {
    const attachments = takeAttachments(mailbox, composed);
    const mail = mailbox.mails.add({
      ...toNewMail(mailbox, composed, attachments),
      folderId: SystemFolder.Hidden,
    });
    const draft = mailbox.mails.find(composed.mailId ?? '');
    if (draft?.folderId === SystemFolder.Drafts) mailbox.mails.remove([draft]);

    const { delaySend, saveToSendFolder } = composed;
    if (delaySend) this.delay(mailbox, mail, delaySend, saveToSendFolder);
    else this.deliver(mailbox, mail, saveToSendFolder);
    return this.deliveriesOf(mail)
      .filter(({ status }) => status === CorvaneMailSendStatus.Rejected)
      .map(({ recipient }) => recipient.email);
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
    const body = mailbox.mails.bodyOf(mail);
    const deliveries = this.deliveriesOf(mail);
    const sent = { ...mail, body, date: Date.now() };
    for (const { recipient, status } of deliveries) {
      if (status !== CorvaneMailSendStatus.DeliveriedInside) continue;
      const bcc = mail.bcc.filter(({ email }) => isSame(email, recipient.email));
      this.mailboxOf(recipient.email)?.mails.add({
        ...{ ...sent, bcc, isRead: false },
        folderId: SystemFolder.Inbox,
      });
    }
    if (keepCopy) {
      const folderId = SystemFolder.Sent;
      mailbox.mails.add({ ...sent, deliveries, folderId, isRead: true, asksForReceipt: false });
    }
    mailbox.mails.remove([mail]);
    markOriginal(mailbox, mail);
  }

  private deliveriesOf(mail: Mail): Delivery[] {
    const recipients = new Map<string, Person>();
    for (const person of [...mail.to, ...mail.cc, ...mail.bcc]) {
      recipients.set(person.email.toLowerCase(), person);
    }
    const time = Date.now();
    return [...recipients.values()].map((recipient) => {
      const isOwnDomain = isSame(domainOf(recipient.email), domainOf(mail.from.email));
      const isKnown = this.mailboxOf(recipient.email) !== undefined;
      const { DeliveriedInside, DeliveriedOutside, Rejected } = CorvaneMailSendStatus;
      const status = isKnown ? DeliveriedInside : isOwnDomain ? Rejected : DeliveriedOutside;
      return { recipient, time, status };
    });
  }
}

function markOriginal({ mails }: Mailbox, { headers = {} }: Mail): void {
  const replied = mails.find(headers['x-tervix-replied-mail'] ?? '');
  const forwarded = mails.find(headers['x-tervix-forwarded-mail'] ?? '');
  if (replied) mails.mark([replied], { isReplied: true });
  if (forwarded) mails.mark([forwarded], { isForwarded: true });
}

function isSame(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase();
}
