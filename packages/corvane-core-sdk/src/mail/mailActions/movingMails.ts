import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import type { EncodedListQuery } from 'corvane-request-routes';
import * as z from 'zod/mini';
import type { BaseDeps } from '../../base/baseDeps.ts';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getUserTimeZone } from '../../utils/userTimeZone.ts';
import { DiscardedFolderIds, MoveMailBatchLimit, SystemFolderIds } from '../constants/index.ts';
import { requestSession } from '../mailDetail/loadSession.ts';
import { encodeMailListQueryParams } from '../mailList/query/index.ts';
import type { IMailData } from '../records.ts';
import type { QuerySelection } from './batch/idCollector.ts';

/** What decides which mails of a conversation a command takes. */
export interface ConversationScope {
  /** The listed folder. Without one, each conversation belongs where most of its mail is. */
  fromFolderId?: string;
  /** By conversation, the mails that those on the screen had when the user opened them. */
  opened?: ReadonlyMap<string, readonly IMailData[]>;
  /** What the lists have told about many conversations, so that they needn't be loaded one by one. */
  listed?: ReadonlyMap<string, MovingMails>;
}

/** What a command takes of a conversation. */
export interface MovingMails {
  sessionId: string;
  /** Absent where the service can take the whole conversation. */
  mailIds?: readonly string[];
  /** Whether the conversation leaves the folder where the command was given. */
  isLeaving: boolean;
  /** Those from other folders. Unknown for what the lists have told. */
  others?: readonly IMailData[];
}

type FolderCounts = Readonly<Record<string, number>>;

const isOwn = (folderId: string) =>
  folderId === SystemFolderIds.sentitems || folderId === SystemFolderIds.draft;

/**
 * The folder where a command on a conversation was given, and the others that it takes mail from. What the user
 * has sent, is writing or has deleted stays where it is, and so does spam.
 */
function chooseFolders(
  counts: FolderCounts,
  { fromFolderId, toFolderId }: { fromFolderId?: string; toFolderId?: string },
) {
  const [main] = Object.entries(counts).toSorted(
    ([a, countA], [b, countB]) => Number(isOwn(a)) - Number(isOwn(b)) || countB - countA,
  );
  const home = fromFolderId ?? main?.[0];
  const elsewhere = Object.keys(counts).filter((id) => ![home, toFolderId].includes(id));
  const isStaying = (id: string) =>
    isOwn(id) || DiscardedFolderIds.includes(id) || id === SystemFolderIds.hidden;
  const others = elsewhere.filter((id) => !isStaying(id));
  return { home, others, isWhole: others.length === elsewhere.length };
}

/** Mail that has come since the user opened the conversation may be out of view. */
function isSeen(mail: IMailData, openedWith: readonly IMailData[] | undefined): boolean {
  if (mail.read || !openedWith) return true;
  return openedWith.some(
    ({ id, mailId, timestamp }) =>
      timestamp >= mail.timestamp || id === mail.id || mailId === mail.mailId,
  );
}

function chooseMails(
  sessionId: string,
  all: readonly IMailData[],
  scope: ConversationScope & { toFolderId?: string },
): MovingMails {
  const counts = Object.fromEntries(
    [...Map.groupBy(all, ({ folderId }) => folderId)].map(([id, { length }]) => [id, length]),
  );
  const { home, others } = chooseFolders(counts, scope);
  const movable = all.filter(({ folderId }) => folderId === home || others.includes(folderId));
  const seen = movable.filter((mail) => isSeen(mail, scope.opened?.get(sessionId)));
  // Once all that the user opened has gone, a command is for what is left.
  const moving = seen.length > 0 ? seen : movable;
  const here = moving.filter(({ folderId }) => folderId === home);
  const elsewhere = moving.filter(({ folderId }) => folderId !== home);
  // An earlier command can have taken it to another folder.
  const isFound = moving.length > 0 || counts[scope.toFolderId ?? ''] !== undefined;
  return {
    sessionId,
    mailIds: [...here, ...elsewhere].map(({ mailId }) => mailId),
    isLeaving: isFound && here.length === (counts[home ?? ''] ?? 0),
    others: elsewhere,
  };
}

/** Decides what a command takes of each conversation. `isComplete` asks the service, as the cache can lack mail. */
export async function findMovingMails(
  deps: BaseDeps,
  ids: readonly string[],
  scope: ConversationScope & { toFolderId?: string },
  options: { isComplete?: true } = {},
): Promise<EitherResult<MovingMails[]>> {
  const getListed = (id: string) => (scope.opened?.has(id) ? undefined : scope.listed?.get(id));
  const found = ids.flatMap((id) => getListed(id) ?? []);
  const unlisted = ids.filter((id) => !getListed(id));
  for (let start = 0; start < unlisted.length; start += MoveMailBatchLimit) {
    const slice = unlisted.slice(start, start + MoveMailBatchLimit);
    const sessions = await Promise.all(slice.map((id) => requestSession(deps, id, options)));
    for (const [index, session] of sessions.entries()) {
      if (session.isErr() && session.value.code !== GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND)
        return session;
      const all = session.isOk() ? session.value.mailList : [];
      found.push(chooseMails(slice[index] ?? '', all, scope));
    }
  }
  return ok(found);
}

export interface ConversationMove extends ConversationScope {
  /** The chosen conversations, unless `selection` names them. */
  ids: readonly string[];
  selection?: Omit<QuerySelection, 'itemType'>;
  /** Absent when the mail is deleted for good. */
  toFolderId?: string;
  /** Asks the service about `ids`, as the cache may not have their latest moves. */
  isUncertain?: boolean;
}

interface OtherMails extends Pick<ConversationScope, 'listed'> {
  count: number;
  unreadCount: number;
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
  dataList: z.array(
    z.object({ mailId: z.string(), folderId: z.string(), sessionId: z.optional(z.string()) }),
  ),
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
    const others = found.flatMap((one) => one.others ?? []);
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
  const listed = new Map<string, MovingMails>();
  /** The conversations whose mails the command has to name, with how many each folder holds. */
  const named = new Map<string, FolderCounts>();
  const otherFolders = new Map<string, readonly string[]>();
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
      if (others.length > 0) otherFolders.set(id, others);
      // The cache can lack mail that the service would delete for good.
      if (isWhole && toFolderId !== undefined) {
        listed.set(id, { sessionId: id, isLeaving: true });
        continue;
      }
      const taken = [home ?? '', ...others].map((one) => [one, everyFolderCount[one] ?? 0]);
      named.set(id, Object.fromEntries(taken));
    }
    const hasAll = !selection && listed.size + named.size === chosen.size;
    if (hasAll || dataList.length === 0 || offset + pageSize >= total) break;
  }

  const [found, unreadCount] = await Promise.all([
    findInFolders(deps, named),
    count > 0 ? countUnread(deps, otherFolders) : 0,
  ]);
  for (const one of found) listed.set(one.sessionId, one);
  return ok({ count, unreadCount, listed });
}

async function countUnread(
  deps: SdkDeps,
  folders: ReadonlyMap<string, readonly string[]>,
): Promise<number> {
  let count = 0;
  for await (const { folderId, sessionId = '' } of listMails(deps, { hasRead: false })) {
    if (folders.get(sessionId)?.includes(folderId)) count += 1;
  }
  return count;
}

/**
 * Looks in the lists of the folders, unless loading the conversations would take fewer requests. Leaves out those
 * whose mails it doesn't find.
 */
async function findInFolders(
  deps: SdkDeps,
  named: ReadonlyMap<string, FolderCounts>,
): Promise<MovingMails[]> {
  const missing = new Map<string, number>();
  for (const [folderId, count] of [...named.values()].flatMap(Object.entries<number>))
    missing.set(folderId, (missing.get(folderId) ?? 0) + count);
  const found = new Map<string, string[]>();
  for (const [folderId, count] of missing) {
    let left = count;
    const maxPages = Math.ceil(count / MoveMailBatchLimit);
    for await (const { mailId, sessionId = '' } of listMails(deps, { folderId }, maxPages)) {
      if (!named.get(sessionId)?.[folderId]) continue;
      found.set(sessionId, [...(found.get(sessionId) ?? []), mailId]);
      left -= 1;
      if (left === 0) break;
    }
  }
  const isComplete = (id: string, { length }: string[]) =>
    length >= Object.values(named.get(id) ?? {}).reduce((sum, count) => sum + count, 0);
  return [...found].flatMap(([sessionId, mailIds]) =>
    isComplete(sessionId, mailIds) ? { sessionId, mailIds, isLeaving: true } : [],
  );
}

/** Ends early after a failure. */
async function* listMails(
  { requestClient }: SdkDeps,
  query: EncodedListQuery,
  maxPages = Number.POSITIVE_INFINITY,
) {
  for (let offset = 0; offset < maxPages * pageSize; offset += pageSize) {
    const response = await requestClient.request('MailQueryMailList', {
      query: JSON.stringify(query),
      offset,
      length: pageSize,
      waitForComplete: true,
    });
    const page = checkResponse('MailQueryMailList', response, mailPageSchema);
    if (page.isErr() || page.value.dataList.length === 0) return;
    yield* page.value.dataList;
  }
}
