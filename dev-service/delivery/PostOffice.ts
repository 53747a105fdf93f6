/*
 * Carries mail into mailboxes and on from there: a received mail passes the spam filter, the
 * inbound rules, forwarding, storage and automatic replies, and each forwarded copy or reply takes
 * the same path in its recipient's mailbox, within the same call. Mail to an address without a
 * mailbox lands in a short list instead. Two things end this recursion: the hops, which name the
 * mailboxes that have forwarded a mail, and the auto-submitted header, which stops replies to
 * replies. Sent mail joins the path only through the forwarding of outbound rules.
 */
import { randomUUID } from 'node:crypto';
import {
  AutoForwardAction,
  CorvaneMailSendStatus,
  type RuleFlowStage,
  SpamAction,
} from 'corvane-interface';
import { domainOf, type Person } from 'corvane-spec';
import { withSummary } from '../assistant/readMail.ts';
import { addLockedMail } from '../compose/addLockedMail.ts';
import { isInDirectory } from '../directory/directory.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mail, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { SystemTag } from '../mailbox/TagStore.ts';
import { ContactBook } from '../people/ContactBook.ts';
import type { Directory } from '../people/Directory.ts';
import { postmaster } from '../sample/people.ts';
import { describeMail, logActivities } from '../settings/activityLog.ts';
import { hasConsented } from '../settings/forwardConsent.ts';
import { antiSpam, autoForward, autoRepliedSenders, autoReply } from '../settings/mailSettings.ts';
import { readRules } from '../settings/rules.ts';
import type { Html } from '../signIn/html.ts';
import { applyRules } from './applyRules.ts';
import { isImportant } from './isImportant.ts';
import { isSpam } from './isSpam.ts';

type ArrivingMail = Omit<NewMail, 'folderId'>;

interface Transit {
  /** Set for a confidential mail, which is stored locked and never forwarded. */
  password?: string;
  /** The mailboxes that have forwarded the mail so far. */
  hops?: number[];
}

const keptOutsideMails = 100;

/** The one place where mail enters a mailbox: spam filter, rules, forwarding and automatic replies. */
export class PostOffice {
  /** What the service itself sent to addresses without a mailbox here. */
  readonly outsideMails: { to: string; subject: string; body: string }[] = [];

  readonly #findRecipient: (email: string) => Mailbox | undefined;

  readonly #directory: Directory;

  /** `findRecipient` finds the mailbox of an email address, which may be an alias. */
  constructor(findRecipient: (email: string) => Mailbox | undefined, directory: Directory) {
    this.#findRecipient = findRecipient;
    this.#directory = directory;
  }

  /**
   * An arrow property, since it is handed to `applyRules` as a bare function and must keep its
   * `this`. An address without a mailbox comes back unchanged.
   */
  readonly mainAddressOf = (email: string): string =>
    this.#findRecipient(email)?.account.email ?? email;

  /** Returns the stored mail, or nothing if the mailbox's settings discarded it. */
  receive(
    mailbox: Mailbox,
    arriving: ArrivingMail,
    { password, hops = [] }: Transit = {},
  ): Mail | undefined {
    // The mail starts unread, untagged and in the inbox, whatever a forwarded copy carried; the
    // marks from the rules override this below.
    const mail = { ...arriving, folderId: SystemFolder.Inbox, isRead: false, tagIds: [] };
    // Spam ends here, so it is neither forwarded nor answered, and no rule sees it.
    if (isSpam(mailbox, mail)) {
      const isDeleted = antiSpam.read(mailbox).actionForSpam === SpamAction.Delete;
      return store(mailbox, { ...mail, folderId: SystemFolder.Spam }, isDeleted, password);
    }

    const { isDeleted, forwardTo, replies, ...marks } = this.#runRules(mailbox, mail, 'INBOUND');
    if (isImportant(mailbox, mail, this.#directory)) marks.tagIds.push(SystemTag.Important);
    const { action, targets } = autoForward.read(mailbox);
    // A mail with a password yields false, so the forwarding setting can't mark it read or delete
    // it either.
    const forward = (emails: string[]) =>
      password === undefined && this.#forward(mailbox, mail, emails, hops);
    // A rule that deletes the mail stops the automatic forwarding, but not the rule's own
    // `forwardTo`.
    const automatic = isDeleted ? [] : targets.filter(({ isOn }) => isOn).map(({ email }) => email);
    // Only automatic targets count for `isForwarded`. With automatic target A and rule targets A
    // and B, A gets one copy here and B gets its copy from the next call.
    const isForwarded = forward(automatic);
    forward(forwardTo.filter((email) => !automatic.includes(email)));
    const stored = store(
      mailbox,
      {
        ...(password === undefined ? withSummary(mail) : mail),
        ...marks,
        isRead: marks.isRead || (isForwarded && action === AutoForwardAction.AsRead),
      },
      isDeleted || (isForwarded && action === AutoForwardAction.Delete),
      password,
    );

    // Replying to automatic or forwarded mail would start a loop or reveal the forwarding.
    if (hops.length === 0 && !mail.headers?.['auto-submitted']) {
      // `takeAutoReply` records the sender as answered, so it must not run for a deleted mail.
      // Replies from rules go out even then.
      const absence = isDeleted ? [] : takeAutoReply(mailbox, mail.from);
      for (const text of [...replies, ...absence]) this.#reply(mailbox, mail, text);
    }
    return stored;
  }

  /** Logs a mail that has left, and returns the sender's copy as the outbound rules file it. */
  noteSent(
    mailbox: Mailbox,
    mail: NewMail,
    { isConfidential }: { isConfidential: boolean },
  ): NewMail {
    const refused = (mail.deliveries ?? [])
      .filter(({ status }) => status === CorvaneMailSendStatus.Rejected)
      .map(({ recipient }) => recipient.email);
    logActivities(mailbox, [
      {
        activity: 'MAIL_SENT',
        mail: describeMail(mail),
        ...(refused.length > 0 && {
          isSuccess: false,
          errorMessage: `No such mailbox: ${refused.join(', ')}`,
        }),
      },
    ]);
    const { folderId, tagIds, forwardTo } = this.#runRules(mailbox, mail, 'OUTBOUND');
    // The hops start empty because the mail begins its way here; `#forward` adds the sender's own
    // mailbox.
    if (!isConfidential) this.#forward(mailbox, { ...mail, deliveries: undefined }, forwardTo, []);
    return { ...mail, folderId, tagIds };
  }

  /** Sends a mail of the service itself. */
  notify(email: string, subject: string, body: Html): void {
    this.#send(email, {
      ...automaticMail(postmaster, { name: '', email }),
      subject,
      body: body.markup,
      isHtml: true,
    });
  }

  #runRules(mailbox: Mailbox, mail: NewMail, stage: RuleFlowStage) {
    const rules = readRules(mailbox).filter(
      ({ isEnabled, flowStage }) => isEnabled && flowStage === stage,
    );
    return applyRules(mailbox, rules, mail, this.mainAddressOf);
  }

  /** Returns whether the mail went to at least one target. */
  #forward(mailbox: Mailbox, mail: NewMail, emails: string[], earlierHops: number[]): boolean {
    // Mailbox 7 forwards to 9 with hops [7]; when 9 forwards in turn, its hops are [7, 9], so 7 is
    // left out and the circle ends. An address without a mailbox counts as -1 and passes this
    // check.
    const hops = [...earlierHops, mailbox.account.uid];
    const targets = [...new Set(emails)].filter(
      (email) =>
        hasConsented(mailbox, email) &&
        !hops.includes(this.#findRecipient(email)?.account.uid ?? -1),
    );
    // The copy drops the blind recipients, so that its reader doesn't learn of them.
    for (const email of targets) this.#send(email, { ...mail, bcc: [] }, hops);
    return targets.length > 0;
  }

  #reply({ account }: Mailbox, { from, subject, sessionId }: NewMail, body: string): void {
    const reply = automaticMail({ name: account.displayName, email: account.email }, from);
    this.#send(from.email, {
      ...reply,
      subject: `Automatic reply: ${subject}`,
      body,
      sessionId,
      isHtml: false,
    });
  }

  #send(to: string, mail: ArrivingMail, hops?: number[]): void {
    const mailbox = this.#findRecipient(to);
    // Undefined hops fall back to an empty list in `receive`, which marks the mail as not
    // forwarded.
    if (mailbox) this.receive(mailbox, mail, { hops });
    else if (
      this.outsideMails.push({ to, subject: mail.subject, body: mail.body }) > keptOutsideMails
    ) {
      this.outsideMails.shift();
    }
  }
}

function automaticMail(from: Person, to: Person) {
  return {
    from,
    to: [to],
    cc: [],
    bcc: [],
    attachments: [],
    date: Date.now(),
    messageId: `<${randomUUID()}@${domainOf(from.email)}>`,
    headers: { 'auto-submitted': 'auto-generated' },
  };
}

/**
 * Logs the arrival even when the mail is discarded, which is then its only trace in this mailbox.
 */
function store(
  mailbox: Mailbox,
  mail: NewMail,
  isDeleted: boolean,
  password?: string,
): Mail | undefined {
  logActivities(mailbox, [
    {
      activity: 'MAIL_RECEIVED',
      mail: describeMail(mail),
      ...(isDeleted
        ? { isSuccess: false, errorMessage: 'Deleted on arrival by your settings' }
        : { folderName: mailbox.folders.nameOf(mail.folderId) }),
    },
  ]);
  if (isDeleted) return undefined;
  return password === undefined ? mailbox.mails.add(mail) : addLockedMail(mailbox, mail, password);
}

/** The text of the absence reply, if this sender is due one. */
function takeAutoReply(mailbox: Mailbox, sender: Person): string[] {
  const { enabled, autoReplyBegin, autoReplyEnd, autoReplyContent, onlyReplyToContacts } =
    autoReply.read(mailbox);
  const now = Date.now();
  // Both ends of the period still count as absence.
  if (!enabled || now < autoReplyBegin || now > autoReplyEnd) return [];
  const email = sender.email.toLowerCase();
  const answered = autoRepliedSenders.read(mailbox);
  const isContact =
    isInDirectory(email) || new ContactBook(mailbox).findByEmail(email) !== undefined;
  if (answered.includes(email) || (onlyReplyToContacts && !isContact)) return [];
  // Written only when a reply is due: a sender on the list gets no second one, while a stranger
  // turned away by `onlyReplyToContacts` can still get one after becoming a contact.
  autoRepliedSenders.write(mailbox, [...answered, email]);
  return [autoReplyContent];
}
