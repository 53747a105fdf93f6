import type { EitherResult } from 'corvane-err-utils';
import type { CursorResponse, FolderPage } from 'corvane-request-routes';
import type { MailMessage, SessionListItem } from '../../records.ts';
import type { ListDeps } from '../core/ListModel.ts';
import { readGatewayRows } from '../core/readRows.ts';
import { transformConversationToSession } from './transformConversationToSession.ts';

const maxPageSize = 100;

export type FolderPageParams = Omit<FolderPage, 'size'> & { pageSize: number };

/** A folder, optionally limited to a time window. */
export type FolderListParams = Omit<FolderPageParams, 'cursor' | '$select'>;

export interface FolderListPosition {
  nextCursor: string;
  hasMore: boolean;
}

export async function listFolderMessages(
  { requestClient }: Pick<ListDeps, 'requestClient'>,
  params: FolderPageParams,
): Promise<EitherResult<FolderListPosition & { messages: MailMessage[] }>> {
  const key = 'MailListFolderMessages';
  const result = await requestClient.request(key, toRequest(params));
  return readGatewayRows(key, result, ({ messages }) => messages).applyOnOk((page) => ({
    ...toPosition(page),
    messages: page.rows,
  }));
}

export async function listConversations(
  { requestClient }: Pick<ListDeps, 'requestClient'>,
  params: FolderPageParams,
): Promise<EitherResult<FolderListPosition & { sessions: SessionListItem[] }>> {
  const key = 'MailListConversations';
  const result = await requestClient.request(key, toRequest(params));
  return readGatewayRows(key, result, ({ conversations }) => conversations).applyOnOk((page) => ({
    ...toPosition(page),
    sessions: page.rows.map(transformConversationToSession),
  }));
}

function toRequest({ pageSize, ...params }: FolderPageParams): FolderPage {
  return { ...params, size: Math.min(pageSize, maxPageSize) };
}

/** Without a cursor, a further request would return the first page again. */
function toPosition({ nextCursor, hasMore }: CursorResponse): FolderListPosition {
  return { nextCursor: nextCursor ?? '', hasMore: Boolean(nextCursor) && (hasMore ?? true) };
}
