/*
 * Lets an account list, read and decide on mails that are held for review. A held mail is pending
 * until it has a `review`, and that one field drives the list filter, the obstacles to an action
 * and the displayed result. Approving or rejecting keeps the mail in the held list with the review
 * attached, and only then can it be deleted. Each request first checks the named store owner, then
 * works on the held mails of the caller's own mailbox.
 */
import {
  QueryMimeItemsOpTypes,
  QueryMimeItemsStorageTypes,
  RpcMailOperation,
} from 'corvane-interface';
import type { MailAuditItem } from 'corvane-request-routes';
import { domainOf, personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { finishGroupReview } from '../delivery/distribution.ts';
import { getRequestLanguage } from '../http/requestLanguage.ts';
import { type HeldMail, readHeldMails, writeHeldMails } from '../mailbox/heldMails.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toDisplayTime } from '../wire/toDisplayTime.ts';
import { toAttachmentEntry } from '../wire/webMailRecords.ts';
import { type Call, type Handlers, jsonText, number, storeHandler } from './Handler.ts';

const store = QueryMimeItemsStorageTypes.MailAudit;

export const auditHandlers: Handlers = {
  MailQueryAuditMailList: storeHandler(
    store,
    {
      storageOwner: z.string(),
      query: jsonText(z.object({ status: z.enum(['pending', 'resolved']) })),
      offset: number.int().min(0),
      length: number.int().min(1).max(100),
    },
    ({ storageOwner, query, offset, length }, call) => {
      requireOwner(storageOwner, call.mailbox.account.email);
      const found = readHeldMails(call.mailbox).filter(
        ({ review }) => (review ? 'resolved' : 'pending') === query.status,
      );
      // `total` counts all matches, not just the page. With 25 matches, offset 20 and length 10,
      // the page has 5 entries and the total is 25. An offset past the end gives an empty page.
      return {
        dataList: found.slice(offset, offset + length).map((mail) => toAuditItem(mail, call)),
        total: found.length,
      };
    },
  ),

  MailQueryAuditMailDetail: storeHandler(
    store,
    { storageOwner: z.string(), itemId: z.string() },
    ({ storageOwner, itemId }, { mailbox }) => {
      // Unlike the other two requests, this one must name the postmaster of the account's domain
      // as owner. The mail is still looked up in the caller's mailbox.
      requireOwner(storageOwner, `postmaster@${domainOf(mailbox.account.email)}`);
      const mail = readHeldMails(mailbox).find(({ id }) => id === itemId);
      if (!mail) throw new ServiceRefusal('audit.notFound', 'This mail is no longer held.');
      const { id, subject, body, date: timestamp } = mail;
      return {
        data: {
          id,
          mailId: id,
          subject,
          body,
          timestamp,
          html: true,
          folderId: '',
          summary: '',
          read: true,
          tagList: [],
          clientExtraInfo: {},
          attachList: (mail.attachments ?? []).map((file) =>
            toAttachmentEntry(file, { mailId: id }, mailbox.account.email),
          ),
          from: personToProfile(mail.from),
          to: mail.to.map(personToProfile),
        },
      };
    },
  ),

  MailOperateMailAuditItems: storeHandler(
    store,
    {
      storageOwner: z.string(),
      op: z.enum([RpcMailOperation.PermanentlyDelete, QueryMimeItemsOpTypes.MailAudit]),
      opTarget: jsonText(z.object({ items: z.array(z.string()).min(1) })),
      opContext: jsonText(z.object({ action: z.enum(['approve', 'reject']) })).optional(),
    },
    ({ storageOwner, op, opTarget, opContext }, call) => {
      requireOwner(storageOwner, call.mailbox.account.email);
      // Deletion is expressed by the operation itself, and `opContext` is then ignored. For a
      // review the action comes from `opContext`, which the shape leaves optional, so its absence
      // has to be refused here.
      const action = op === RpcMailOperation.PermanentlyDelete ? 'delete' : opContext?.action;
      if (!action) throw new ServiceRefusal('audit.noAction', 'The review names no action.');

      // The map is both lookup and working copy, so later ids see the effect of earlier ones. If
      // an id is listed twice for approval, the second finds the review already there and fails,
      // and the mail isn't delivered again.
      const held = new Map(readHeldMails(call.mailbox).map((mail) => [mail.id, mail]));
      const items: string[] = [];
      const failures: [string, string][] = [];
      for (const id of opTarget.items) {
        const mail = held.get(id);
        const failure = findObstacle(mail, action);
        // Each id succeeds or fails on its own, so one obstacle doesn't stop the rest of the
        // batch.
        if (failure) failures.push([id, failure]);
        else items.push(id);
        // A missing mail already has a failure; testing `mail` as well narrows its type for the
        // lines below.
        if (!mail || failure) continue;
        if (action === 'delete') held.delete(id);
        else held.set(id, review(call, mail, action === 'approve'));
      }
      writeHeldMails(call.mailbox, [...held.values()]);
      // Deleted mails are no longer in the map and drop out through the empty array, so this
      // reaches only mails reviewed in this request, after their reviews have been stored.
      for (const mail of items.flatMap((id) => held.get(id) ?? [])) finishGroupReview(call, mail);
      return {
        successTarget: { items },
        failTargetMap: failures.length > 0 ? Object.fromEntries(failures) : undefined,
      };
    },
  ),
};

/**
 * The comparison ignores case on both sides, so the client may write the address in either form.
 */
function requireOwner(storageOwner: string, expected: string): void {
  if (storageOwner.toLowerCase() !== expected.toLowerCase()) {
    throw new ServiceRefusal('audit.forbidden', 'You may not review the mail of this store.');
  }
}

/**
 * Enforces the order of steps: a review needs a mail without one, and deletion needs a mail that
 * has one. Undefined means that the action may go ahead.
 */
function findObstacle(mail: HeldMail | undefined, action: string): string | undefined {
  if (!mail) return 'This mail is no longer held.';
  if (action === 'delete') return mail.review ? undefined : 'This mail has not been reviewed yet.';
  return mail.review && 'This mail has already been reviewed.';
}

/**
 * Delivers an approved mail and returns a copy that carries the decision; storing that copy is
 * left to the caller. A rejected mail is delivered to nobody. Group mail isn't delivered here
 * either, but goes through `finishGroupReview` once the batch is stored.
 */
function review(
  { mailbox, mailboxOf, postOffice }: Call,
  mail: HeldMail,
  isApproved: boolean,
): HeldMail {
  const { id, from, to, subject, body, date, attachments = [] } = mail;
  // Derived from the held mail's id, so all recipients get the same message id.
  const messageId = `<${id}@${domainOf(from.email)}>`;
  for (const { email } of isApproved && !mail.groupMail ? to : []) {
    const recipient = mailboxOf(email);
    // An address without a mailbox is skipped, and the other recipients still get the mail.
    if (!recipient) continue;
    postOffice.receive(recipient, {
      from,
      to,
      subject,
      body,
      date,
      messageId,
      cc: [],
      bcc: [],
      attachments,
      isHtml: true,
    });
  }
  return {
    ...mail,
    review: { isApproved, reviewer: mailbox.account.displayName, time: Date.now() },
  };
}

/**
 * A pending mail has no review to take values from, so its reviewer is empty, its approval time
 * falls back to the date of the mail, and its result is `doing`.
 */
function toAuditItem(
  { id, subject, from, to, date, rule, review }: HeldMail,
  call: Call,
): MailAuditItem {
  return {
    mailId: id,
    subject,
    from: personToProfile(from),
    to: to.map(personToProfile),
    clientExtraInfo: {
      encDisplayTime: new Date(date).toLocaleDateString(getRequestLanguage(), {
        calendar: 'gregory',
        day: 'numeric',
        month: 'short',
      }),
      encFullDisplayTime: toDisplayTime(date, call),
    },
    approveType: rule,
    reviewer: review?.reviewer ?? '',
    approveTime: toDisplayTime(review?.time ?? date, call),
    result: review ? (review.isApproved ? 'agreed' : 'rejected') : 'doing',
  };
}
