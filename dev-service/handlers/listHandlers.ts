import { z } from 'zod';
import type { Mail } from '../mailbox/Mail.ts';
import type { MailQuery } from '../mailbox/mailQuery.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import {
  listedAttachments,
  toAttachmentEntry,
  toMailListItem,
  toSessionListItem,
} from '../wire/webMailRecords.ts';
import { flag, type Handlers, handler, jsonText, number } from './Handler.ts';

/** The query that the web-mail lists carry as JSON text. */
const listQuery = jsonText(
  z.object({
    folderId: z.string().optional(),
    tagId: z.string().optional(),
    flagId: z.string().optional(),
    hasRead: flag.optional(),
    effectiveFolderOnly: flag.optional(),
    keyword: z.string().optional(),
    keywordFields: z.number().optional(),
    fromEmails: z.array(z.string()).optional(),
    toEmails: z.array(z.string()).optional(),
    chatEmails: z.array(z.string()).optional(),
    hasAttachment: flag.optional(),
    startTime: z.number().optional(),
    endTime: z.number().optional(),
  }),
).transform(
  (query): MailQuery => ({
    folderId: query.folderId,
    tagId: query.tagId ?? query.flagId,
    isRead: query.hasRead,
    onlyEffectiveFolders: query.effectiveFolderOnly,
    keyword: query.keyword,
    keywordFields: query.keywordFields,
    from: query.fromEmails,
    to: query.toEmails,
    with: query.chatEmails,
    hasAttachments: query.hasAttachment,
    since: query.startTime,
    until: query.endTime,
  }),
);

const page = { offset: number.default(0), length: number.default(50) };

const folderPage = {
  folderId: z.string(),
  size: number.max(100).default(50),
  cursor: z.string().default(''),
  startTime: z.coerce.date().optional(),
  endTime: z.coerce.date().optional(),
  isAscending: flag.default(false),
};

/** Lists of mails, conversations and attachments. */
export const listHandlers: Handlers = {
  MailQueryMailList: handler(
    { query: listQuery, ...page },
    ({ query, ...parameters }, { mailbox }) => ({
      dataList: mailbox.mails.list(query, parameters).map(toMailListItem),
      total: mailbox.mails.count(query),
      hasMore: false,
    }),
  ),

  MailQuerySessionList: handler(
    { query: listQuery, ...page },
    ({ query, ...parameters }, { mailbox }) => ({
      dataList: mailbox.mails
        .listSessions(query, parameters)
        .map(({ sessionId }) => toSessionListItem(sessionId, mailbox.mails.ofSession(sessionId))),
      total: mailbox.mails.countSessions(query),
    }),
  ),

  MailQueryListIds: handler(
    { query: listQuery, session: flag, hasRead: flag.optional(), offset: number },
    ({ query, session, hasRead, offset }, { mailbox: { mails } }) => {
      const parameters = hasRead === undefined ? query : { ...query, isRead: hasRead };
      const slice = { offset, length: 1000 };
      const ids = session
        ? mails.listSessions(parameters, slice).map(({ sessionId }) => sessionId)
        : mails.list(parameters, slice).map(({ mailId }) => mailId);
      const total = session ? mails.countSessions(parameters) : mails.count(parameters);
      const next = offset + ids.length;
      return {
        dataList: ids.map((id) => ({ id })),
        total,
        nextOffset: next < total ? next : undefined,
      };
    },
  ),

  MailQueryAttachmentList: handler(
    { query: listQuery, maxLength: number.default(50) },
    ({ query, maxLength }, { mailbox }) => {
      const parameters = { ...query, hasAttachments: true };
      const mails = mailbox.mails.list(parameters, { offset: 0, length: maxLength });
      const owner = mailbox.account.email;
      return {
        attachList: mails.flatMap((mail) =>
          listedAttachments(mail).map((file) => toAttachmentEntry(file, mail, owner)),
        ),
        mailList: mails.map(toMailListItem),
      };
    },
  ),

  MailListFolderMessages: handler(folderPage, (parameters, { mailbox }) => {
    const query = { ...toFolderQuery(parameters), after: parameters.cursor || undefined };
    const mails = mailbox.mails.list(query, { offset: 0, length: parameters.size });
    const hasMore = mails.length === parameters.size;
    return { messages: mails.map(toMessage), hasMore, nextCursor: mails.at(-1)?.mailId };
  }),

  MailListConversations: handler(folderPage, (parameters, { mailbox }) => {
    const after = parameters.cursor === '' ? undefined : Number(parameters.cursor);
    const listed = { offset: 0, length: parameters.size, after };
    const sessions = mailbox.mails.listSessions(toFolderQuery(parameters), listed);
    const conversations = sessions.map(({ sessionId }) => toConversation(sessionId, mailbox));
    const hasMore = sessions.length === parameters.size;
    return { conversations, hasMore, nextCursor: sessions.at(-1)?.latest.toString() };
  }),
};

function toFolderQuery(parameters: z.output<z.ZodObject<typeof folderPage>>): MailQuery {
  const { folderId, startTime, endTime, isAscending } = parameters;
  return { folderId, isAscending, since: startTime?.getTime(), until: endTime?.getTime() };
}

function toMessage(mail: Mail) {
  const { mailId, folderId, subject, date, from, to, cc, bcc, isRead, tagIds } = mail;
  return {
    ...{ mailId, folderId, subject, from, isRead },
    id: `${mail.id}`,
    sentDateTime: new Date(date).toISOString(),
    receivedDateTime: new Date(date).toISOString(),
    toRecipients: to,
    ccRecipients: cc,
    bccRecipients: bcc,
    tags: tagIds,
    summary: mail.summary,
    sessionId: mail.sessionId,
    hasAttachments: listedAttachments(mail).length > 0,
    isReplied: mail.isReplied,
    isForwarded: mail.isForwarded,
  };
}

function toConversation(sessionId: string, { mails }: Mailbox) {
  const members = mails.ofSession(sessionId);
  const [latest] = members;
  const senders = new Map(members.map(({ from }) => [from.email, from]));
  return {
    id: sessionId,
    subject: members.at(-1)?.subject,
    summary: latest?.summary,
    lastModifiedDateTime: new Date(latest?.date ?? 0).toISOString(),
    messageCount: members.length,
    tags: [...new Set(members.flatMap(({ tagIds }) => tagIds))],
    senders: [...senders.values()],
    isRead: members.every(({ isRead }) => isRead),
    priority: members.some(({ highPriority }) => highPriority) ? 'PRY_HIGH' : 'PRY_NORMAL',
    flag: latest?.isReplied ? 'FLAG_REPLY' : latest?.isForwarded ? 'FLAG_FORWARD' : 'FLAG_NONE',
    hasAttachments: members.some((mail) => listedAttachments(mail).length > 0),
  };
}
