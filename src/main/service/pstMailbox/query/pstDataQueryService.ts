/*
 * Answers the page's read requests for folders, mail lists, single mails and attachment content. A
 * request gets its mailbox's data source from the manager, runs one read on it and returns the
 * outcome as a result. A mail or attachment that doesn't exist is an error result, whereas a list
 * without matches is an ordinary empty page. Sources are left open, as the manager owns them.
 */
import type { PstFolder, PstMailListPage, PstMailListRequest } from 'corvane-core-sdk/pst';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { buildFtsKeywordExpression } from 'corvane-mail-fts-text';
import type { AccountRepository } from '../../storage/index.ts';
import { type PstAttachmentType, pstSearchColumns } from '../../storage/schema/pstMailboxSchema.ts';
import type { PSTDataSource } from '../repository/dataSource.ts';
import type { MailPageQuery } from '../repository/findMailPage.ts';
import { findMailbox } from '../utils/findMailbox.ts';
import {
  convertStorageMailToMailDetail,
  convertStorageMailToMailMessageForMailList,
} from './convertStorageMail.ts';
import type { DataSourceManager } from './dataSourceManager.ts';

const DEFAULT_PAGE_LENGTH = 100;
const MAX_PAGE_LENGTH = 500;

/**
 * The date range is taken in the form the repository works with, so a caller must have resolved
 * the request's range and time zone beforehand.
 */
export type PstMailListParameters = Omit<PstMailListRequest, 'dateRange' | 'timeZone'> &
  Pick<MailPageQuery, 'dateRange'>;

export interface PstResourceReference {
  accountId: string;
  mailId: string;
  contentId: string;
  /** An inline image by default. */
  type?: PstAttachmentType;
}

export type PstDataQueryService = ReturnType<typeof createPstDataQueryService>;

/**
 * The operation doesn't run if the mailbox can't be opened; the error of the opening is returned
 * as it is.
 */
async function withDataSource<T>(
  dataSourceManager: DataSourceManager,
  accountId: string,
  operation: (dataSource: PSTDataSource) => EitherResult<T> | Promise<EitherResult<T>>,
): Promise<EitherResult<T>> {
  const dataSource = await dataSourceManager.getDataSource(accountId);
  return dataSource.isErr() ? dataSource : operation(dataSource.value);
}

/** Every word must occur, anywhere in the mail. Empty if the keyword is only punctuation. */
function toMatchExpression(keyword: string): string {
  // Words are split at white space, and those made of punctuation alone are dropped: "report --
  // 2019" searches for "report" and "2019". Keeping an empty part would leave an AND without an
  // operand.
  return keyword
    .split(/\s+/)
    .map((word) => buildFtsKeywordExpression(word, pstSearchColumns))
    .flatMap(({ expression, hasWords }) => (hasWords ? expression : []))
    .join(' AND ');
}

async function readMailList(
  dataSource: PSTDataSource,
  { keyword, order, after, length = DEFAULT_PAGE_LENGTH, ...filters }: PstMailListParameters,
): Promise<PstMailListPage> {
  // A blank keyword means no search, so the whole list is read.
  const match = keyword?.trim() ? toMatchExpression(keyword) : undefined;
  // Here something was searched for but no word is left. An empty list is returned, because an
  // empty expression is not a valid full-text query.
  if (match === '') return { mailList: [], hasMore: false };
  // Lengths outside 1 to 500 are moved to the nearest limit: 0 becomes 1, and 1000 becomes 500.
  const pageLength = Math.min(Math.max(length, 1), MAX_PAGE_LENGTH);
  // One row more than the page is read to learn whether another page follows. With a length of
  // 100, 101 rows mean that there is more, and the extra row is cut off below; no separate count
  // is needed.
  const rows = await dataSource.getMailRepo().findPage({
    ...filters,
    match,
    after: after && { id: Number(after.id), receivedDateTime: after.receivedDateTime },
    isAscending: order === 'asc',
    limit: pageLength + 1,
  });
  return {
    mailList: rows.slice(0, pageLength).map(convertStorageMailToMailMessageForMailList),
    hasMore: rows.length > pageLength,
  };
}

async function readResource(
  dataSource: PSTDataSource,
  { accountId, mailId, contentId, type = 'inline' }: PstResourceReference,
): Promise<EitherResult<{ content: Buffer }>> {
  // The type is part of the lookup, because an inline image and an ordinary attachment of one mail
  // may share a content id.
  const record = dataSource.getAttachmentRepo().find(mailId, contentId, type);
  if (!record) {
    return err({
      code: GlobalErrCode.ATTACHMENT_RECORD_NOT_FOUND_IN_DB,
      reason: `Attachment with contentId ${contentId} for mail ${mailId} not found in account ${accountId}`,
    });
  }
  // The content is stored apart from the attachment record and found by its hash, so either of the
  // two can be missing, and each case has its own error code.
  const data = await dataSource.getAttachmentDataRepo().find(record.hash);
  if (data) return ok({ content: data.content });
  return err({
    code: GlobalErrCode.ATTACHMENT_DATA_NOT_FOUND_IN_DB,
    reason: `Attachment data with hash ${record.hash} not found in account ${accountId}`,
  });
}

/** Reads imported mailboxes. A failing database read rejects. */
export function createPstDataQueryService(
  dataSourceManager: DataSourceManager,
  accountRepository: AccountRepository,
) {
  return {
    getMailFolders: ({ accountId }: { accountId: string }) =>
      withDataSource<PstFolder[]>(dataSourceManager, accountId, (source) =>
        ok(source.getFolderRepo().findAll()),
      ),

    getMailList: (query: PstMailListParameters) =>
      withDataSource(dataSourceManager, query.accountId, async (source) =>
        ok(await readMailList(source, query)),
      ),

    getMailDetail: ({ accountId, mailId }: { accountId: string; mailId: string }) =>
      withDataSource(dataSourceManager, accountId, (source) => {
        // The page's mail id is used here, not the numeric row id that serves for paging.
        const row = source.getMailRepo().findByMailId(mailId);
        if (row) return convertStorageMailToMailDetail(row, accountId);
        const reason = `Mail with mailId ${mailId} not found in account ${accountId}`;
        return err({ code: GlobalErrCode.MAIL_NOT_FOUND_IN_DB, reason });
      }),

    async getMailResource(reference: PstResourceReference) {
      // The manager doesn't look at the account again once a source is open, so the account is
      // checked here for each request, before any content is read.
      const mailbox = await findMailbox(accountRepository, reference.accountId);
      if (mailbox.isErr()) return mailbox;
      return withDataSource(dataSourceManager, reference.accountId, (source) =>
        readResource(source, reference),
      );
    },
  };
}
