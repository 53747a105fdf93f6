import { type EitherResult, ok } from 'corvane-err-utils';
import type { QueryExpression } from 'corvane-utils';
import type { ListDeps } from '../core/ListModel.ts';
import { queryMailListKQL as kql } from '../query/index.ts';
import { endCursor, searchMails } from './searchMails.ts';

type Deps = Pick<ListDeps, 'requestClient'>;

export interface UnreadMailView {
  /** Epoch milliseconds. */
  viewedAt: number;
  folderIds: readonly string[];
}

const idsPerPage = 100;

/** Queries compare whole seconds; this records the unread mails within the second of `viewedAt`. */
export async function captureUnreadMailView(
  deps: Deps,
  { viewedAt, folderIds }: UnreadMailView,
): Promise<EitherResult<string[]>> {
  if (folderIds.length === 0) return ok([]);
  const nextSecond = Math.floor(viewedAt / 1000) * 1000 + 1000;
  const query = buildUnreadQuery(
    folderIds,
    kql.greaterThanOrEqual('date', new Date(viewedAt)),
    kql.lessThan('date', new Date(nextSecond)),
  );
  const captured: string[] = [];
  for await (const page of readIdPages(deps, query, idsPerPage)) {
    if (page.isErr()) return page;
    captured.push(...page.value);
  }
  return ok(captured);
}

/** Whether unread mail arrived after `viewedAt`, apart from the mails captured for that moment. */
export async function hasUnreadMailSince(
  deps: Deps,
  {
    viewedAt,
    folderIds,
    boundaryMailIds,
  }: UnreadMailView & { boundaryMailIds?: readonly string[] },
): Promise<EitherResult<boolean>> {
  if (folderIds.length === 0) return ok(false);
  const since = boundaryMailIds ? kql.greaterThanOrEqual : kql.greaterThan;
  const query = buildUnreadQuery(folderIds, since('date', new Date(viewedAt)));
  const known = new Set(boundaryMailIds);
  for await (const page of readIdPages(deps, query, known.size > 0 ? idsPerPage : 1)) {
    if (page.isErr()) return page;
    const hasNewMail = page.value.some((id) => !known.has(id));
    if (hasNewMail || !boundaryMailIds) return ok(hasNewMail);
  }
  return ok(false);
}

function buildUnreadQuery(folderIds: readonly string[], ...dates: QueryExpression[]): string {
  const inFolders = kql.or(...folderIds.map((id) => kql.equal('folderId', id)));
  return kql.buildQueryString(kql.and(kql.equal('isRead', false), ...dates, inFolders));
}

async function* readIdPages(deps: Deps, query: string, size: number) {
  for (let cursor = ''; cursor !== endCursor; ) {
    const page = await searchMails(deps, { $select: 'folderId', query, cursor, size });
    yield page.applyOnOk(({ rows }) => rows.map(({ id }) => id));
    cursor = page.isOk() ? page.value.nextCursor : endCursor;
  }
}
