/*
 * Answers the gateway's paged requests for folder contents and for searches over mails and
 * attachments. Folder requests become a `MailQuery` through `toFolderQuery`, while searches
 * compile their query text into a `where` condition. Both go to the mailbox's search, and the
 * caller's `$select` then shapes the mails or conversations that come back. The cursor of one
 * answer is what the client sends to get the next page.
 */
import { z } from 'zod';
import type { MailQuery } from '../mailbox/mailQuery.ts';
import { aggregate, aggregationOption, toNumber } from '../search/aggregate.ts';
import { compileAttachmentKql, compileMailKql } from '../search/compileKql.ts';
import { conversationSelection, messageSelection } from '../wire/gatewayRecords.ts';
import { toAttachmentEntry, withoutDiscarded } from '../wire/webMailRecords.ts';
import { flag, type Handlers, handler, number } from './Handler.ts';

/**
 * Searches send this cursor when no page follows. The folder lists leave `nextCursor` undefined
 * instead and say so in `hasMore`.
 */
const endCursor = '$';
const cursorPage = {
  size: number.int().min(1).max(100).default(50),
  cursor: z.string().default(''),
};
/**
 * `optional` comes after the transform, so an absent time stays undefined and never reaches
 * `toNumber`.
 */
const time = z.union([z.string(), z.number()]).transform(toNumber).optional();

const folderPage = {
  ...cursorPage,
  folderId: z.string(),
  startTime: time,
  endTime: time,
  isAscending: flag.default(false),
};

/**
 * Parsing `$select` yields a function, which the handlers apply to each mail found.
 */
const searchPage = {
  ...cursorPage,
  $select: messageSelection,
  query: z.string(),
  aggregations: z.array(aggregationOption).optional(),
};

/**
 * The enum limits what can reach the search as a column name, since `field` is passed on as
 * `column`. An empty array is refused; leaving the property out sorts by newest first.
 */
const sortProperties = z
  .array(
    z.object({
      field: z.enum(['date', 'size', 'subject', 'fromEmail']),
      isDescending: z.boolean(),
    }),
  )
  .min(1)
  .default([{ field: 'date', isDescending: true }]);

/** The API gateway's cursor-paged lists and searches. */
export const gatewayListHandlers: Handlers = {
  MailListFolderMessages: handler({ ...folderPage, $select: messageSelection }, (page, call) => {
    const sort = [{ column: 'date', isDescending: !page.isAscending }];
    const { items, nextCursor } = call.mailbox.search.mails(toFolderQuery(page), sort, page);
    return { messages: items.map(page.$select), nextCursor, hasMore: nextCursor !== undefined };
  }),

  MailListConversations: handler(
    { ...folderPage, $select: conversationSelection },
    (page, { mailbox }) => {
      // No sort is passed here; the direction travels inside the query as `isAscending`.
      const { items, nextCursor } = mailbox.search.sessions(toFolderQuery(page), page);
      const conversations = items.map((session) => {
        const mails = mailbox.mails.ofSession(session.sessionId);
        return page.$select({ ...session, mails: withoutDiscarded(mails, page.folderId) });
      });
      return { conversations, nextCursor, hasMore: nextCursor !== undefined };
    },
  ),

  MailQueryMailListV2: handler(
    { ...searchPage, sortProperties },
    (page, { mailbox: { search } }) => {
      // The page, the total and the aggregations share this one query, so the last two describe
      // the whole result and not just the page.
      const query = { where: compileMailKql(page.query) };
      const sort = page.sortProperties.map(({ field, isDescending }) => ({
        column: field,
        isDescending,
      }));
      const { items, nextCursor = endCursor } = search.mails(query, sort, page);
      return {
        messages: items.map(page.$select),
        nextCursor,
        total: search.count('mails', query),
        aggregations: page.aggregations?.map((option) => aggregate(search, 'mails', query, option)),
      };
    },
  ),

  AttachmentQueryAttachmentList: handler(searchPage, (page, { mailbox: { search, account } }) => {
    const query = { where: compileAttachmentKql(page.query) };
    const { items, nextCursor = endCursor } = search.attachments(query, page);
    return {
      attachments: items.map(({ mail, file }) => ({
        ...toAttachmentEntry(file, mail, account.email),
        message: page.$select(mail),
      })),
      nextCursor,
      total: search.count('attachments', query),
      aggregations: page.aggregations?.map((option) =>
        aggregate(search, 'attachments', query, option),
      ),
    };
  }),
};

function toFolderQuery(page: z.output<z.ZodObject<typeof folderPage>>): MailQuery {
  const { folderId, startTime, endTime, isAscending } = page;
  return { folderId, isAscending, since: startTime, until: endTime };
}
