/*
 * Takes composed mails out of the drafts and gets them to their recipients, at once or when a
 * timer fires. Every mail is first stored in a hidden folder, and its password and merge sheet are
 * kept as records under its id. A delayed mail also has a row in `delayedSends`, which outlives a
 * restart, while the timers exist only in memory. Whoever deletes that row, the timer or a recall,
 * decides what becomes of the mail. Both ways of sending end in the same delivery step.
 */
import type { Database } from 'better-sqlite3';
import { CorvaneMailSendStatus } from 'corvane-interface';
import type { Person } from 'corvane-spec';
import { deliverToMailboxes, holdForReview, planDeliveries } from '../delivery/distribution.ts';
import type { PostOffice } from '../delivery/PostOffice.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Delivery, Mail, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { linkBigAttachments } from './bigAttachments.ts';
import type { ComposedMail } from './composedMail.ts';
import { findContinuedDraft, refuseSendFromTwoDevices, rememberSend } from './composeKeys.ts';
import { personalise } from './mailMerge.ts';
import { toNewMail } from './saveDraft.ts';

/**
 * `mail` is the id of the hidden mail in the account's mailbox, and `dueAt` is in epoch
 * milliseconds. As the uuid is the primary key, a second waiting mail cannot use the same one.
 */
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
  /**
   * This is 0 or 1, because SQLite has no booleans.
   */
  keepCopy: number;
  dueAt: number;
}

/** Sends mail: at once, or after a delay in which it can be recalled. */
export class Outbox {
  readonly #database: Database;
  readonly #mailboxOf: (email: string) => Mailbox | undefined;
  readonly #origin: string;
  readonly #postOffice: PostOffice;
  readonly #deliveryListeners: ((sender: Mailbox, mail: Mail) => void)[] = [];
  /**
   * Pending timers by uuid. An entry goes when its row is taken.
   */
  readonly #timers = new Map<string, NodeJS.Timeout>();

  /** `mailboxOf` finds the mailbox that receives mail for an address, which may be an alias. */
  constructor(
    database: Database,
    mailboxOf: (email: string) => Mailbox | undefined,
    postOffice: PostOffice,
    origin: string,
  ) {
    this.#database = database;
    this.#mailboxOf = mailboxOf;
    this.#origin = origin;
    this.#postOffice = postOffice;
    const waiting = database.prepare<[], DelayedSend>('SELECT * FROM delayedSends').all();
    // Mails that came due while the service was down get a delay of 0. Even these leave only after
    // the constructor's caller has finished its current step, so listeners added right away do not
    // miss them.
    for (const send of waiting) this.#schedule(send);
  }

  /**
   * Sends a composed mail and returns the recipients that the service refuses. `sender` is who writes
   * on behalf of the mail's `from`.
   */
  send(
    mailbox: Mailbox,
    composed: ComposedMail,
    { sender }: { sender?: Person | undefined },
  ): string[] {
    const { delaySend, saveToSendFolder, mailMergeFileId, confidentiality } = composed;
    // Everything that can refuse the mail, including the merge, runs before the draft is removed.
    // Otherwise a refusal would cost the user the text.
    refuseSendFromTwoDevices(mailbox, composed);
    const draft = findContinuedDraft(mailbox, composed);
    checkSendable(composed);
    const { mail: written } = toNewMail(mailbox, composed, draft);
    const leaving = { ...written, folderId: SystemFolder.Hidden, ...(sender && { sender }) };
    // Without a merge there is a single copy, so the code below treats both cases alike.
    const copies = mailMergeFileId ? personalise(mailbox, leaving, mailMergeFileId) : [leaving];
    if (draft) mailbox.mails.remove([draft]);
    rememberSend(mailbox, composed);

    const password = confidentiality?.password;
    if (delaySend) {
      // A merge waits as one mail, which a recall turns back into a draft.
      const mail = this.#hold(mailbox, leaving, { password, mailMergeFileId });
      this.#delay(mailbox, mail, delaySend, saveToSendFolder);
      // The personalised copies are not stored yet. Laying each over the held mail gives it an id
      // and its own recipients, so refusals are known now and not only when the delay ends.
      return copies.flatMap((copy) => this.#listRefused(mailbox, { ...mail, ...copy }));
    }
    return copies.flatMap((copy) => {
      // Each copy is stored and delivered as a mail of its own, with the same password.
      const mail = this.#hold(mailbox, copy, { password });
      this.#deliver(mailbox, mail, saveToSendFolder);
      return this.#listRefused(mailbox, mail);
    });
  }

  /** Calls the listener for each mail that has left, for as long as the service runs. */
  onDelivered(listener: (sender: Mailbox, mail: Mail) => void): void {
    this.#deliveryListeners.push(listener);
  }

  /**
   * Turns a delayed mail back into a draft, as long as it has not left. A client whose first response
   * got lost gets the same draft again.
   */
  recall(mailbox: Mailbox, uuid: string): Mail {
    const recalled = `recalled:${uuid}`;
    // The first recall takes the row, which also stops the timer. A repeated one finds no row and
    // falls back on the id noted below. If neither gives a mail that still exists, it counts as
    // sent.
    const id = this.#take(uuid, mailbox.account.email)?.mail ?? mailbox.records.read(recalled);
    const mail = typeof id === 'number' ? mailbox.mails.byId(id) : undefined;
    if (!mail) throw new ServiceRefusal('mail.alreadySent', 'This mail has been sent already.');
    mailbox.records.write(recalled, mail.id);
    // A repeated recall finds the mail in the drafts already and does not move it again.
    if (mail.folderId !== SystemFolder.Drafts) mailbox.mails.move([mail], SystemFolder.Drafts);
    // The mail is read again so that the caller sees its folder after the move.
    return mailbox.mails.byId(mail.id) ?? mail;
  }

  /** Stops the clocks; what still waits goes out after the next start. */
  dispose(): void {
    // The rows stay in the database, and the constructor schedules them again.
    for (const timer of this.#timers.values()) clearTimeout(timer);
  }

  #hold(
    { mails, records }: Mailbox,
    leaving: NewMail,
    { password, mailMergeFileId }: { password?: string; mailMergeFileId?: string },
  ): Mail {
    // The mail must be added first, since the records are filed under the id it gets.
    const mail = mails.add(leaving);
    records.write(`password:${mail.id}`, password ?? null);
    if (mailMergeFileId) records.write(`mergeSheet:${mail.id}`, mailMergeFileId);
    return mail;
  }

  #listRefused(mailbox: Mailbox, mail: Mail): string[] {
    return this.#deliveriesOf(mailbox, mail)
      .filter(({ status }) => status === CorvaneMailSendStatus.Rejected)
      .map(({ recipient }) => recipient.email);
  }

  #deliverHeld(mailbox: Mailbox, mail: Mail, keepCopy: boolean): void {
    const sheetId = mailbox.records.read(`mergeSheet:${mail.id}`);
    // Without a merge sheet on record, the held mail itself is delivered.
    if (typeof sheetId !== 'string') {
      this.#deliver(mailbox, mail, keepCopy);
      return;
    }
    const password = mailbox.records.read(`password:${mail.id}`);
    // The body is stored apart from the mail and has to be joined to it before it can be
    // personalised.
    const whole = { ...mail, body: mailbox.mails.bodyOf(mail) };
    for (const copy of personalise(mailbox, whole, sheetId)) {
      const held = this.#hold(mailbox, copy, {
        password: typeof password === 'string' ? password : undefined,
      });
      this.#deliver(mailbox, held, keepCopy);
    }
    // The waiting mail was only the template. Each copy removed its own held mail on delivery, so
    // this one is removed here.
    mailbox.mails.remove([mail]);
  }

  #delay(
    { account }: Mailbox,
    mail: Mail,
    { uuid, timeInSeconds }: { uuid: string; timeInSeconds: number },
    keepCopy: boolean,
  ): void {
    const dueAt = Date.now() + timeInSeconds * 1000;
    const send = { uuid, account: account.email, mail: mail.id, keepCopy: Number(keepCopy), dueAt };
    // The row is written before the timer starts, because the timer sends only what it finds
    // there.
    this.#database
      .prepare('INSERT INTO delayedSends VALUES (@uuid, @account, @mail, @keepCopy, @dueAt)')
      .run(send);
    this.#schedule(send);
  }

  #schedule({ uuid, account, dueAt }: DelayedSend): void {
    const timer = setTimeout(
      () => {
        // The row is read afresh when the timer fires. If it has been taken in the meantime,
        // nothing is sent.
        const send = this.#take(uuid, account);
        const mailbox = this.#mailboxOf(account);
        const mail = send && mailbox?.mails.byId(send.mail);
        if (mailbox && mail) this.#deliverHeld(mailbox, mail, send.keepCopy === 1);
      },
      Math.max(0, dueAt - Date.now()),
    );
    this.#timers.set(uuid, timer);
  }

  #take(uuid: string, account: string): DelayedSend | undefined {
    clearTimeout(this.#timers.get(uuid));
    this.#timers.delete(uuid);
    // Deleting and reading happen in one statement, so a mail cannot be both recalled and sent:
    // the second to ask gets undefined.
    return this.#database
      .prepare<unknown[], DelayedSend>(
        'DELETE FROM delayedSends WHERE uuid = ? AND account = ? RETURNING *',
      )
      .get(uuid, account);
  }

  #deliver(mailbox: Mailbox, mail: Mail, keepCopy: boolean): void {
    const deliveries = this.#deliveriesOf(mailbox, mail);
    // The date is that of leaving, not of writing, which matters for a mail that has waited.
    const whole = { ...mail, body: mailbox.mails.bodyOf(mail), date: Date.now() };
    const sent = linkBigAttachments(mailbox, whole, this.#origin);
    const stored = mailbox.records.read(`password:${mail.id}`);
    const password = typeof stored === 'string' ? stored : undefined;
    const network = { mailboxOf: this.#mailboxOf, postOffice: this.#postOffice };
    const copy = this.#postOffice.noteSent(
      mailbox,
      { ...sent, deliveries, isRead: true, folderId: SystemFolder.Sent },
      { isConfidential: password !== undefined },
    );
    // These headers go into the sender's own copy; what the recipients get is built from `sent`.
    const headers = { ...sent.headers, ...(mail.sender && { 'x-tervix-self-onbehalf': '1' }) };
    // The copy is added before delivery, so that its id can travel with the mail. It asks for no
    // receipt, whatever the mail itself does.
    const copyId = keepCopy
      ? mailbox.mails.add({ ...copy, headers, asksForReceipt: false }).id
      : undefined;
    const leaving = { mail: sent, password, deliveries, copyId };
    deliverToMailboxes(network, leaving);
    holdForReview(network, mailbox, leaving);
    // The hidden mail goes last, after its body and password have been read and the deliveries
    // made.
    mailbox.mails.remove([mail]);
    markOriginal(mailbox, mail);
    // Listeners get the mail as it was held, once delivery is complete.
    for (const listener of this.#deliveryListeners) listener(mailbox, mail);
  }

  #deliveriesOf(mailbox: Mailbox, mail: Mail): Delivery[] {
    const addressees = [...mail.to, ...mail.cc, ...mail.bcc];
    // The plan covers To, Cc and Bcc alike. It is worked out anew on each call, for listing
    // refusals as well as for delivering.
    return planDeliveries({ mailboxOf: this.#mailboxOf }, mailbox, mail, addressees);
  }
}

function checkSendable(mail: ComposedMail): void {
  const { to, cc, bcc, mailMergeFileId, confidentiality } = mail;
  // A merge may leave all three fields empty.
  if (!mailMergeFileId && to.length + cc.length + bcc.length === 0) {
    throw new ServiceRefusal('mail.noRecipients', 'Please add at least one recipient.');
  }
  // A mail can be marked as protected while its password is not at hand. Stopping here keeps it
  // from leaving without one.
  if (confidentiality?.passwordProtected && !confidentiality.password) {
    throw new ServiceRefusal(
      'mail.passwordMissing',
      'Please enter the password of this mail again.',
    );
  }
}

/**
 * Flags the mail that was answered or forwarded, looked up by the headers of the new one. It runs
 * on delivery, so a recalled mail leaves the original unmarked.
 */
function markOriginal({ mails }: Mailbox, { headers = {} }: Mail): void {
  const replied = mails.findMoved(headers['x-tervix-replied-mail'] ?? '');
  const forwarded = mails.findMoved(headers['x-tervix-forwarded-mail'] ?? '');
  if (replied) mails.mark([replied], { isReplied: true });
  if (forwarded) mails.mark([forwarded], { isForwarded: true });
}
