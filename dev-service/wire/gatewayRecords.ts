/*
 * Serialises mails and conversations with just the fields that a request selects. Two tables map
 * each field name to a function that reads it from its source. The selection built from a table is
 * a zod schema: parsing the query text checks the names and yields the serialiser, which callers
 * then apply to each mail or thread.
 */
import type { ConversationItem, MailMessage } from 'corvane-request-routes';
import { z } from 'zod';
import type { Mail } from '../mailbox/Mail.ts';
import type { Session } from '../search/MailSearch.ts';
import { listedAttachments } from './webMailRecords.ts';

/**
 * Removing the optional marks makes the compiler demand a reader even for optional fields, so a
 * field added to the item type can't be forgotten here.
 */
type Fields<Item, Source> = { [Name in keyof Item]-?: (source: Source) => Item[Name] };

const messageFields: Fields<MailMessage, Mail> = {
  id: (mail) => `${mail.id}`,
  mailId: (mail) => mail.mailId,
  sessionId: (mail) => mail.sessionId,
  folderId: (mail) => mail.folderId,
  subject: (mail) => mail.subject,
  summary: (mail) => mail.summary,
  from: (mail) => mail.from,
  sender: (mail) => mail.sender ?? mail.from,
  toRecipients: (mail) => mail.to,
  ccRecipients: (mail) => mail.cc,
  bccRecipients: (mail) => mail.bcc,
  sentDateTime: (mail) => new Date(mail.date).toISOString(),
  receivedDateTime: (mail) => new Date(mail.date).toISOString(),
  isRead: (mail) => mail.isRead,
  priority: (mail) => toPriority([mail]),
  hasAttachments: (mail) => listedAttachments(mail).length > 0,
  tags: (mail) => mail.tagIds,
  isReplied: (mail) => mail.isReplied,
  isForwarded: (mail) => mail.isForwarded,
  innerExtensions: (mail) => mail.headers ?? {},
  confidentialityForSave: (mail) => mail.confidentiality,
};

/** A conversation with its mails, newest first. */
type Thread = Session & { mails: Mail[] };

/**
 * The readers rely on the order, newest first: the subject comes from the oldest mail, the summary
 * and the flag from the newest.
 */
const conversationFields: Fields<ConversationItem, Thread> = {
  id: ({ sessionId }) => sessionId,
  subject: ({ mails }) => mails.at(-1)?.subject,
  summary: ({ mails }) => mails[0]?.summary,
  lastModifiedDateTime: ({ date }) => new Date(date).toISOString(),
  messageCount: ({ mails }) => mails.length,
  tags: ({ mails }) => [...new Set(mails.flatMap(({ tagIds }) => tagIds))].sort(),
  // Keyed by address, so a sender appears once, at the place of their newest mail but with the
  // name from their oldest.
  senders: ({ mails }) => [...new Map(mails.map(({ from }) => [from.email, from])).values()],
  isRead: ({ mails }) => mails.every(({ isRead }) => isRead),
  priority: ({ mails }) => toPriority(mails),
  // A reply outranks a forward if the latest mail has both.
  flag: ({ mails: [latest] }) => {
    if (latest?.isReplied) return 'FLAG_REPLY';
    return latest?.isForwarded ? 'FLAG_FORWARD' : 'FLAG_NONE';
  },
  hasAttachments: ({ mails }) => mails.some((mail) => listedAttachments(mail).length > 0),
};

/** Parses `$select` into a function that serialises a mail with those fields and its ids. */
export const messageSelection = selection<MailMessage, Mail>(messageFields, ['id', 'mailId']);

export const conversationSelection = selection<ConversationItem, Thread>(conversationFields, [
  'id',
]);

/**
 * Without a query, the default selects all fields of the table. An empty query splits into one
 * empty name and therefore fails the check.
 */
function selection<Item, Source>(fields: Fields<Item, Source>, always: (keyof Item & string)[]) {
  const known = Object.keys(fields) as (keyof Item & string)[];
  return z
    .string()
    .default(known.join())
    .transform((names) => names.split(','))
    .refine((names) => names.every((name) => name in fields), 'unknown field in $select')
    .transform((names) => {
      // Filtering the known names gives the table's order, whatever the order in the query, and
      // drops duplicates: "subject,id,subject" yields id, mailId and subject for a mail.
      const chosen = known.filter((name) => always.includes(name) || names.includes(name));
      return (source: Source) =>
        Object.fromEntries(chosen.map((name) => [name, fields[name](source)])) as Item;
    });
}

function toPriority(mails: Mail[]): string {
  return mails.some(({ highPriority }) => highPriority) ? 'PRY_HIGH' : 'PRY_NORMAL';
}
