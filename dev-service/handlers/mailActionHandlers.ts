import { RpcMailOperation } from 'corvane-interface';
import { z } from 'zod';
import { SystemFolder } from '../mailbox/folders.ts';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toNavigationFolder, toNavigationTag } from '../wire/webMailRecords.ts';
import { findFolder } from './findFolder.ts';
import { findMail, findMails } from './findMails.ts';
import { flag, type Handlers, handler, jsonText } from './Handler.ts';

const texts = z.array(z.string());
const tagChange = z.object({ tagAdd: texts.default([]), tagRemove: texts.default([]) });

type Operation = (mailbox: Mailbox, mails: Mail[], argument: string) => void;

/** What `MailOperateMails` can do, by its `op`; `argument` is the folder or the JSON text named here. */
const operations: Record<string, Operation> = {
  [RpcMailOperation.Delete]: ({ mails }, chosen) => mails.move(chosen, SystemFolder.Deleted),
  [RpcMailOperation.PermanentlyDelete]: ({ mails }, chosen) => mails.remove(chosen),
  [RpcMailOperation.Move]: (mailbox, chosen, folderId) => {
    mailbox.mails.move(chosen, findFolder(mailbox, folderId).id);
  },
  [RpcMailOperation.Trust]: ({ mails }, chosen) => mails.move(chosen, SystemFolder.Inbox),
  [RpcMailOperation.MarkSpam]: ({ mails }, chosen) => mails.move(chosen, SystemFolder.Spam),
  [RpcMailOperation.MarkPhishing]: ({ mails }, chosen) => mails.move(chosen, SystemFolder.Spam),
  markread: ({ mails }, chosen) => mails.mark(chosen, { isRead: true }),
  markunread: ({ mails }, chosen) => mails.mark(chosen, { isRead: false }),
  changetag: ({ mails }, chosen, argument) => {
    const { tagAdd, tagRemove } = jsonText(tagChange).parse(argument);
    mails.mark(chosen, { addTagIds: tagAdd, removeTagIds: tagRemove });
  },
};

/** Moving, marking, copying and deleting mail. */
export const mailActionHandlers: Handlers = {
  MailOperateMails: handler(
    {
      op: z.string().refine((op) => Object.hasOwn(operations, op), 'unknown operation'),
      mails: jsonText(texts).optional(),
      sessions: jsonText(texts).optional(),
      argument: z.string().default(''),
      folderCount: flag.default(false),
      tagCount: flag.default(false),
    },
    ({ op, mails, sessions, argument, folderCount, tagCount }, { mailbox }) => {
      operations[op]?.(mailbox, findMails(mailbox, { mails, sessions }), argument);
      const folders = folderCount ? mailbox.folders.list().map(toNavigationFolder) : undefined;
      const tags = tagCount ? mailbox.tags.list().map(toNavigationTag) : undefined;
      return { extend: { mailNav: { folders, tags } } };
    },
  ),

  CopyMail: handler(
    { stableMimeId: z.string(), destinationFolderId: z.string() },
    ({ stableMimeId, destinationFolderId: folderId }, { mailbox }) => {
      const mail = mailbox.mails.byId(Number(stableMimeId));
      if (!mail) throw new ServiceRefusal('mail.notFound', 'This mail has been deleted.');
      const copy = mailbox.mails.add({ ...mail, folderId, body: mailbox.mails.bodyOf(mail) });
      return { mailId: copy.mailId };
    },
  ),

  CreateAsyncMoveMailsTask: handler(
    {
      targetFolderId: z.string(),
      conditions: z.object({ fromAddresses: texts, fromDomains: texts, folderIds: texts }),
    },
    ({ targetFolderId, conditions }, { mailbox: { mails } }) => {
      const { fromAddresses, fromDomains, folderIds } = conditions;
      const senders = [...fromAddresses, ...fromDomains.map((domain) => `@${domain}`)];
      // A query without senders would name every mail.
      if (senders.length === 0) return {};
      for (const folderId of folderIds) {
        mails.move(mails.list({ folderId, from: senders }), targetFolderId);
      }
      return {};
    },
  ),

  MailProcessReceipt: handler({ mailId: z.string() }, ({ mailId }, { mailbox }) => {
    mailbox.mails.changeContent(findMail(mailbox, mailId), { asksForReceipt: false });
    return {};
  }),
};
