import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getUserTimeZone } from '../../utils/userTimeZone.ts';
import { MoveMailBatchLimit, SystemFolderIds } from '../constants/index.ts';
import { requestSession } from '../mailDetail/loadSession.ts';
import { encodeMailListQueryParams } from '../mailList/query/index.ts';
import type { QuerySelection } from './batch/idCollector.ts';

type FolderCounts = Readonly<Record<string, number>>;

export interface ConversationMove {
  /** The chosen conversations, unless `selection` names them. */
  ids: readonly string[];
  selection?: Omit<QuerySelection, 'itemType'>;
  /** The listed folder. Without one, each conversation belongs where most of its mail is. */
  fromFolderId?: string;
  /** Absent when the mail is deleted for good. */
  toFolderId?: string;
  /** Asks the service about `ids`, as the cache may not have their latest moves. */
  isUncertain?: boolean;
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

/**
 * Operations on a conversation apply to all of its mail. Resolves to the number of mails that would
 * leave other folders than the one that the user is looking at.
 */
export async function countMailsOfOtherFolders(
  deps: SdkDeps,
  move: ConversationMove,
): Promise<EitherResult<number>> {
  const { ids, selection, fromFolderId } = move;
  const isListed = selection !== undefined || (ids.length > MoveMailBatchLimit && fromFolderId);
  const counts = await (isListed ? countInList(deps, move) : countOneByOne(deps, move));
  return counts.applyOnOk((all) =>
    all.reduce((sum, folders) => sum + countElsewhere(folders, move), 0),
  );
}

function countElsewhere(folders: FolderCounts, { fromFolderId, toFolderId }: ConversationMove) {
  const isOwn = (id: string) => id === SystemFolderIds.sentitems || id === SystemFolderIds.draft;
  const [main] = Object.entries(folders).toSorted(
    ([a, countA], [b, countB]) => Number(isOwn(a)) - Number(isOwn(b)) || countB - countA,
  );
  const staying = [fromFolderId ?? main?.[0], toFolderId, SystemFolderIds.hidden];
  // Nearly every conversation has replies of the user. They only matter when they are gone for good.
  if (toFolderId !== undefined) staying.push(SystemFolderIds.sentitems);
  return Object.entries(folders)
    .filter(([id]) => !staying.includes(id))
    .reduce((sum, [, count]) => sum + count, 0);
}

async function countOneByOne(
  deps: SdkDeps,
  { ids, toFolderId, isUncertain = false }: ConversationMove,
): Promise<EitherResult<FolderCounts[]>> {
  // The cache can lack older mail, which nobody could bring back. Other moves don't wait for the service.
  const options = isUncertain || toFolderId === undefined ? ({ isComplete: true } as const) : {};
  const all: FolderCounts[] = [];
  for (let start = 0; start < ids.length; start += MoveMailBatchLimit) {
    const slice = ids.slice(start, start + MoveMailBatchLimit);
    const sessions = await Promise.all(slice.map((id) => requestSession(deps, id, options)));
    for (const session of sessions) {
      if (session.isOk()) {
        const byFolder = Map.groupBy(session.value.mailList, ({ folderId }) => folderId);
        all.push(Object.fromEntries([...byFolder].map(([id, { length }]) => [id, length])));
      } else if (session.value.code !== GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND) {
        return session;
      }
    }
  }
  return ok(all);
}

async function countInList(
  deps: SdkDeps,
  { ids, fromFolderId, selection }: ConversationMove,
): Promise<EitherResult<FolderCounts[]>> {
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
  const all: FolderCounts[] = [];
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
      if (isChosen(id, timestamp)) all.push(everyFolderCount);
    }
    if (dataList.length === 0 || offset + pageSize >= total) return ok(all);
  }
}
