/*
 * Serves lists of mails, conversations, ids and attachments, mostly paged by offset. A request's
 * encoded query is validated strictly, turned into a `MailQuery` by `toMailQuery`, and run against
 * the mail store or the search. Totals are counted with the same filters as the page, so a client
 * can tell how much is left. Attachment lists differ: they are capped by a maximum length and
 * carry the mails that the files belong to.
 */
import { z } from 'zod';
import { allOf, contains } from '../mailbox/Condition.ts';
import type { MailQuery } from '../mailbox/mailQuery.ts';
import { markKeyword, toSearchResultFilter } from '../wire/searchResults.ts';
import { toAttachmentEntry, toMailListItem, toSessionListItem } from '../wire/webMailRecords.ts';
import { flag, type Handlers, handler, jsonText, number } from './Handler.ts';

const idsPerPage = 1000;

/**
 * A strict object refuses unknown keys, so a filter that is not supported fails the request
 * instead of being silently ignored and widening the result.
 */
const encodedQuery = z.strictObject({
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
  advancedSearch: flag.optional(),
});

const offset = number.int().min(0).default(0);
const page = {
  query: jsonText(encodedQuery),
  offset,
  length: number.int().min(1).max(1000).default(50),
};

/** The web-mail server's offset-paged lists. */
export const listHandlers: Handlers = {
  MailQueryMailList: handler(page, ({ query: encoded, ...page }, { mailbox }) => {
    // The resolved query serves the list, the count and the facets alike, so that they agree on
    // what matches.
    const query = mailbox.mails.keywords.resolve(toMailQuery(encoded));
    const { keyword } = encoded;
    // Without a keyword the spread adds nothing, and `encSummary` is absent from the item.
    const dataList = mailbox.mails.list(query, page).map((mail) => ({
      ...toMailListItem(mail),
      ...(keyword && { encSummary: markKeyword(mail.summary, keyword) }),
    }));
    if (!encoded.advancedSearch) return { dataList, total: mailbox.mails.count(query) };
    const facets = mailbox.search.countFacets(query);
    // The total is the sum of the facet counts, which saves a separate count: facets of 3 and 4
    // mails give 7.
    return {
      dataList,
      total: facets.reduce((sum, { count }) => sum + count, 0),
      searchResultFilter: toSearchResultFilter(facets),
    };
  }),

  MailQuerySessionList: handler(
    page,
    ({ query, offset, length }, { mailbox: { mails, search } }) => ({
      dataList: search
        .sessions(toMailQuery(query), { offset, size: length })
        .items.map(({ sessionId, date }) => ({
          ...toSessionListItem(sessionId, mails.ofSession(sessionId), query.folderId),
          timestamp: date,
        })),
      total: search.countSessions(toMailQuery(query)),
    }),
  ),

  MailQuerySessionIds: handler(
    { query: encodedQuery, cursor: z.string(), size: number.int().min(1).max(idsPerPage) },
    ({ query, ...page }, { mailbox }) => {
      // Here the query arrives as an object and not as JSON text, and paging goes by cursor.
      const { items, nextCursor } = mailbox.search.sessions(toMailQuery(query), page);
      return { conversations: items.map(({ sessionId }) => ({ id: sessionId })), nextCursor };
    },
  ),

  MailQueryListIds: handler(
    { query: page.query, session: flag, hasRead: flag.optional(), offset },
    ({ query: encoded, session, hasRead, offset }, { mailbox: { mails, search } }) => {
      // The outer `hasRead` wins even when it is false; only when it is left out does the one in
      // the encoded query apply.
      const query = toMailQuery({ ...encoded, hasRead: hasRead ?? encoded.hasRead });
      const ids = session
        ? search.sessions(query, { offset, size: idsPerPage }).items.map((item) => item.sessionId)
        : mails.list(query, { offset, length: idsPerPage }).map(({ mailId }) => mailId);
      const total = session ? search.countSessions(query) : mails.count(query);
      // With offset 1000, 500 ids and a total of 1500, `next` is 1500, which is not below the
      // total, so `nextOffset` is left out and the client stops.
      const next = offset + ids.length;
      return {
        dataList: ids.map((id) => ({ id })),
        total,
        nextOffset: next < total ? next : undefined,
      };
    },
  ),

  MailQueryAttachmentList: handler(
    {
      query: jsonText(encodedQuery.extend({ keywords: z.array(z.string()).default([]) })),
      maxLength: page.length,
    },
    ({ query: { keywords, keyword, ...encoded }, maxLength }, { mailbox }) => {
      // For attachments the keyword is one more part of the file name. It is taken out of
      // `encoded` so that `toMailQuery` does not also apply it to the mails.
      const names = keyword ? [...keywords, keyword] : keywords;
      const where = allOf(names.map((name) => contains('fileName', name)));
      const query = { ...toMailQuery(encoded), where };
      const { items } = mailbox.search.attachments(query, { size: maxLength });
      // Keyed by mail id, a mail with three matching files appears once in `mailList` but three
      // times in `attachList`.
      const mails = new Map(items.map(({ mail }) => [mail.id, mail]));
      const owner = mailbox.account.email;
      return {
        attachList: items.map(({ mail, file }) => toAttachmentEntry(file, mail, owner)),
        mailList: [...mails.values()].map((mail) => ({
          ...toMailListItem(mail),
          summary: mail.summary,
        })),
      };
    },
  ),
};

/**
 * Translates the wire names into those of the store; filters that were not sent stay undefined.
 * `advancedSearch` is not carried over because it shapes the answer, not the selection.
 */
function toMailQuery(query: z.output<typeof encodedQuery>): MailQuery {
  return {
    folderId: query.folderId,
    tagId: query.tagId,
    flagId: query.flagId,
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
  };
}
