/*
 * Changes which mails a mailbox holds, where they lie and how they are marked. Requests follow one
 * pattern: resolve the mails and check the target folder or tags first, then change the store, so
 * that a refusal leaves the mails as they were. Bulk actions go through the `operations` table,
 * whose entries share one signature. Read receipts also reach into other mailboxes, through the
 * post office.
 */
import { RpcMailOperation } from 'corvane-interface';
import { domainOf } from 'corvane-spec';
import { z } from 'zod';
import { anyOf, condition } from '../mailbox/Condition.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { parseEml } from '../mailbox/parseEml.ts';
import { SystemTag } from '../mailbox/TagStore.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { describeMail, logActivities } from '../settings/activityLog.ts';
import { addSenders } from '../settings/senderLists.ts';
import { toNavigationFolder, toNavigationTag } from '../wire/webMailRecords.ts';
import { findFolder, requireFolder } from './findFolder.ts';
import { findMail, findMails } from './findMails.ts';
import { type Call, flag, type Handlers, handler, jsonText } from './Handler.ts';
import { findTag } from './tagHandlers.ts';

const texts = z.array(z.string());
/**
 * Each list names 1 to 100 ids; an empty one is refused, so a list that is present has a target.
 */
const ids = jsonText(texts.min(1).max(100));
/**
 * An empty argument means that no sender is to be listed; anything else must be a JSON array of
 * strings.
 */
const senders = (argument: string) => (argument ? jsonText(texts).parse(argument) : []);
const tagChange = jsonText(z.object({ tagAdd: texts.default([]), tagRemove: texts.default([]) }));
/**
 * The receipt must name exactly one recipient.
 */
const receipt = jsonText(
  z.object({
    receipt: z.array(z.object({ name: z.string(), email: z.string() })).length(1),
    subject: z.string(),
  }),
);
/**
 * Typed as plain strings so that `includes` accepts any id from a request.
 */
const systemTagIds: string[] = Object.values(SystemTag);

/**
 * What `argument` holds depends on the operation: a folder id for a move, JSON addresses for trust
 * and spam, a JSON tag change for tags. The other operations ignore it.
 */
type Operation = (mailbox: Mailbox, mails: Mail[], argument: string) => void;

/**
 * The addresses are parsed before the move, so a malformed argument leaves the mails in place.
 */
const report: Operation = (mailbox, chosen, argument) => {
  addSenders(mailbox, { isWhite: false, addresses: senders(argument) });
  mailbox.mails.move(chosen, SystemFolder.Spam);
};

/**
 * The `Record` type makes the compiler demand an entry for each member of `RpcMailOperation`.
 */
const operations: Record<RpcMailOperation, Operation> = {
  [RpcMailOperation.Delete]: ({ mails }, chosen) => mails.move(chosen, SystemFolder.Deleted),
  [RpcMailOperation.PermanentlyDelete]: ({ mails }, chosen) => mails.remove(chosen),
  [RpcMailOperation.Move]: (mailbox, chosen, folderId) => {
    requireFolder(mailbox, folderId);
    mailbox.mails.move(chosen, folderId);
  },
  [RpcMailOperation.Trust]: (mailbox, chosen, argument) => {
    addSenders(mailbox, { isWhite: true, addresses: senders(argument) });
    mailbox.mails.move(chosen, SystemFolder.Inbox);
  },
  [RpcMailOperation.MarkSpam]: report,
  [RpcMailOperation.MarkPhishing]: report,
  [RpcMailOperation.MarkRead]: ({ mails }, chosen) => mails.mark(chosen, { isRead: true }),
  [RpcMailOperation.MarkUnread]: ({ mails }, chosen) => mails.mark(chosen, { isRead: false }),
  [RpcMailOperation.ChangeTag]: (mailbox, chosen, argument) => {
    const { tagAdd, tagRemove } = tagChange.parse(argument);
    // Added tags that are not system tags are looked up before any mail is marked. Removed tags
    // are not looked up.
    for (const id of tagAdd) if (!systemTagIds.includes(id)) findTag(mailbox, id);
    mailbox.mails.mark(chosen, { addTagIds: tagAdd, removeTagIds: tagRemove });
  },
};

/** Moving, marking, copying, importing and deleting mail. */
export const mailActionHandlers: Handlers = {
  MailOperateMails: handler(
    {
      op: z.enum(RpcMailOperation),
      mails: ids.optional(),
      sessions: ids.optional(),
      argument: z.string().default(''),
      folderCount: flag.default(false),
      tagCount: flag.default(false),
    },
    ({ op, mails, sessions, argument, folderCount, tagCount }, { mailbox }) => {
      if (!mails && !sessions) throw new ServiceRefusal('mail.noTarget', 'No mail is selected.');
      // One id that cannot be found refuses the whole request here, before the operation touches
      // any other mail.
      const chosen = findMails(mailbox, { mails, sessions });
      operations[op](mailbox, chosen, argument);
      // The log entries are built from the mails fetched earlier, so they can still be described
      // after they have left the store.
      if (op === RpcMailOperation.Delete || op === RpcMailOperation.PermanentlyDelete) {
        logActivities(
          mailbox,
          chosen.map((mail) => ({ activity: 'MAIL_DELETED', mail: describeMail(mail) })),
        );
      }
      // Read after the operation, so the counts already reflect it.
      const folders = folderCount ? mailbox.folders.list().map(toNavigationFolder) : undefined;
      const tags = tagCount ? mailbox.tags.list().map(toNavigationTag) : undefined;
      return { extend: { mailNav: { folders, tags } } };
    },
  ),

  CopyMail: handler(
    { stableMimeId: z.string(), destinationFolderId: z.string() },
    ({ stableMimeId, destinationFolderId }, { mailbox }) => {
      const mail = mailbox.mails.byId(Number(stableMimeId));
      if (!mail) throw new ServiceRefusal('mail.notFound', 'This mail has been deleted.');
      // The destination is looked up before the copy is added, so a folder that is gone refuses
      // the request.
      const folderId = findFolder(mailbox, destinationFolderId).id;
      // The body is fetched separately through `bodyOf` and put into the copy, which gets a mail
      // id of its own.
      return {
        mailId: mailbox.mails.add({ ...mail, folderId, body: mailbox.mails.bodyOf(mail) }).mailId,
      };
    },
  ),

  MailImportEmlFile: handler(
    { folderId: z.string(), content: z.instanceof(Uint8Array) },
    async ({ folderId, content }, { mailbox }) => {
      // Checked first, so that no mail is parsed for a folder that does not exist.
      requireFolder(mailbox, folderId);
      const mail = await parseEml(mailbox, content);
      return { mailId: mailbox.mails.add({ ...mail, folderId, isRead: true }).mailId };
    },
  ),

  CreateAsyncMoveMailsTask: handler(
    {
      targetFolderId: z.string(),
      conditions: z.object({ fromAddresses: texts, fromDomains: texts, folderIds: texts }),
    },
    ({ targetFolderId, conditions: { fromAddresses, fromDomains, folderIds } }, { mailbox }) => {
      requireFolder(mailbox, targetFolderId);
      const where = anyOf([
        ...fromAddresses.map((email) => condition('fromEmail = ?', email.toLowerCase())),
        ...fromDomains.map((domain) => {
          const ending = `@${domain.toLowerCase()}`;
          return condition('substr(fromEmail, -length(?)) = ?', ending, ending);
        }),
      ]);
      // Each condition binds at least one value, so no values means no senders were given, and the
      // request stops before anything is listed or moved.
      if (where.values.length === 0) {
        throw new ServiceRefusal('mail.noTarget', 'No sender is selected.');
      }
      // The search runs once for each named folder; an empty `folderIds` moves nothing.
      for (const folderId of folderIds)
        mailbox.mails.move(mailbox.mails.list({ folderId, where }), targetFolderId);
      return {};
    },
  ),

  MailProcessReceipt: handler(
    { mailId: z.string(), receiptMailJsonData: z.union([z.literal(''), receipt]).default('') },
    ({ mailId, receiptMailJsonData }, call) => {
      const mail = findMail(call.mailbox, mailId);
      // An empty string declines the receipt. The request mark is cleared either way, so a
      // repeated call sends no second receipt.
      if (receiptMailJsonData && mail.asksForReceipt) deliverReceipt(call, receiptMailJsonData);
      call.mailbox.mails.changeContent(mail, { asksForReceipt: false });
      return {};
    },
  ),
};

/**
 * Puts a notice from the account's owner into the recipient's mailbox, so a subject of `Plan`
 * arrives as `Read: Plan`. The `auto-submitted` header marks it as an automatic reply.
 */
function deliverReceipt(
  { mailbox: { account }, mailboxOf, postOffice }: Call,
  { receipt: to, subject }: z.output<typeof receipt>,
): void {
  for (const { email } of to) {
    const recipient = mailboxOf(email);
    // An address without a mailbox here is skipped without an error.
    if (!recipient) continue;
    postOffice.receive(recipient, {
      to,
      cc: [],
      bcc: [],
      attachments: [],
      isHtml: false,
      date: Date.now(),
      headers: { 'auto-submitted': 'auto-replied' },
      from: { name: account.displayName, email: account.email },
      subject: `Read: ${subject}`,
      body: `${account.displayName} has opened your mail “${subject}”.`,
      messageId: `<${crypto.randomUUID()}@${domainOf(account.email)}>`,
    });
  }
}
