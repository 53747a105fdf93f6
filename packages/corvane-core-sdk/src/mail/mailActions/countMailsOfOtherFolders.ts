import { type EitherResult, ok } from 'corvane-err-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getUserTimeZone } from '../../utils/userTimeZone.ts';
import { MoveMailBatchLimit } from '../constants/index.ts';
import { encodeMailListQueryParams } from '../mailList/query/index.ts';
import type { QuerySelection } from './batch/idCollector.ts';
import {
  type ConversationScope,
  chooseFolders,
  findMovingMails,
  type ListedConversations,
} from './movingMails.ts';

export interface ConversationMove extends ConversationScope {
  /** The chosen conversations, unless `selection` names them. */
  ids: readonly string[];
  selection?: Omit<QuerySelection, 'itemType'>;
  /** Absent when the mail is deleted for good. */
  toFolderId?: string;
  /** Asks the service about `ids`, as the cache may not have their latest moves. */
  isUncertain?: boolean;
}

interface OtherMails {
  count: number;
  /** As far as it is known: not for many conversations. */
  unreadCount: number;
  listed?: ListedConversations;
}

const pageSize = 1000;
const pageSchema = z.object({
  dataList: z.array(
    z.object({
      id: z.string(),
      timestamp: z.number(),
      everyFolderCount: z.record(z.string(), z.number()),
    }),
  ),
  total: z.optional(z.number()),
});
const mailPageSchema = z.object({
  dataList: z.array(z.object({ mailId: z.string(), sessionId: z.optional(z.string()) })),
});

/** Counts the mails that leave other folders than the one that the user is looking at. */
export async function countMailsOfOtherFolders(
  deps: SdkDeps,
  move: ConversationMove,
): Promise<EitherResult<OtherMails>> {
  const { ids, selection, fromFolderId, toFolderId, isUncertain = false } = move;
  if (selection !== undefined || (ids.length > MoveMailBatchLimit && fromFolderId))
    return countInList(deps, move);
  // The cache can lack older mail, which nobody could bring back. Other moves don't wait for the service.
  const options = isUncertain || toFolderId === undefined ? ({ isComplete: true } as const) : {};
  return (await findMovingMails(deps, ids, move, options)).applyOnOk((found) => {
    const others = found.flatMap((one) => one.others);
    return { count: others.length, unreadCount: others.filter(({ read }) => !read).length };
  });
}

async function countInList(
  deps: SdkDeps,
  { ids, fromFolderId, toFolderId, selection }: ConversationMove,
): Promise<EitherResult<OtherMails>> {
  // Lists of conversations can't be limited in time, so what has arrived since is left out below.
  const encoded = encodeMailListQueryParams(
    selection?.queryParams ?? { folderId: fromFolderId },
    () => getUserTimeZone(deps),
  );
  if (encoded.isErr()) return encoded;
  const { excludeIds, selectedAt = Number.POSITIVE_INFINITY, includeIds } = selection ?? {};
  const excluded = new Set(excludeIds);
  const chosen = new Set(selection ? includeIds : ids);
  const isChosen = (id: string, timestamp: number) =>
    chosen.has(id) || (selection !== undefined && timestamp <= selectedAt && !excluded.has(id));
  const listed = new Map<string, readonly string[]>();
  /** By conversation whose mails the command has to name, how many it has in the folder. */
  const named = new Map<string, number>();
  let count = 0;
  for (let offset = 0; ; offset += pageSize) {
    const response = await deps.requestClient.request('MailQuerySessionList', {
      query: JSON.stringify(encoded.value),
      offset,
      length: pageSize,
      waitForComplete: true,
    });
    const page = checkResponse('MailQuerySessionList', response, pageSchema);
    if (page.isErr()) return page;
    const { dataList, total = Number.POSITIVE_INFINITY } = page.value;
    for (const { id, timestamp, everyFolderCount } of dataList) {
      if (!isChosen(id, timestamp)) continue;
      const { home, others, isWhole } = chooseFolders(everyFolderCount, {
        fromFolderId,
        toFolderId,
      });
      for (const folderId of others) count += everyFolderCount[folderId] ?? 0;
      // The cache can lack mail that the service would delete for good.
      if (isWhole && toFolderId !== undefined) listed.set(id, []);
      else if (others.length === 0) named.set(id, everyFolderCount[home ?? ''] ?? 0);
    }
    if (dataList.length === 0 || offset + pageSize >= total) break;
  }
  for (const [id, mailIds] of await listMails(deps, fromFolderId, named)) listed.set(id, mailIds);
  return ok({ count, unreadCount: 0, listed });
}

/** Finds the mails of conversations in a folder. Those that it doesn't find completely are left out. */
async function listMails(
  { requestClient }: SdkDeps,
  folderId: string | undefined,
  counts: ReadonlyMap<string, number>,
): Promise<Map<string, string[]>> {
  const found = new Map<string, string[]>();
  let missing = [...counts.values()].reduce((sum, count) => sum + count, 0);
  for (let offset = 0; folderId !== undefined && missing > 0; offset += pageSize) {
    const response = await requestClient.request('MailQueryMailList', {
      query: JSON.stringify({ folderId }),
      offset,
      length: pageSize,
      waitForComplete: true,
    });
    const page = checkResponse('MailQueryMailList', response, mailPageSchema);
    if (page.isErr() || page.value.dataList.length === 0) break;
    for (const { mailId, sessionId = '' } of page.value.dataList) {
      if (!counts.has(sessionId)) continue;
      found.set(sessionId, [...(found.get(sessionId) ?? []), mailId]);
      missing -= 1;
    }
  }
  return new Map([...found].filter(([id, { length }]) => length >= (counts.get(id) ?? 0)));
}
