import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import type { BaseDeps } from '../../base/baseDeps.ts';
import { MoveMailBatchLimit, SystemFolderIds } from '../constants/index.ts';
import { requestSession } from '../mailDetail/loadSession.ts';
import type { IMailData } from '../records.ts';

/** What decides which mails of a conversation a command takes. */
export interface ConversationScope {
  /** The listed folder. Without one, each conversation belongs where most of its mail is. */
  fromFolderId?: string;
  /** By conversation, the mails that those on the screen had when the user opened them. */
  opened?: ReadonlyMap<string, readonly IMailData[]>;
  /** What the lists have told about many conversations, so that they needn't be loaded one by one. */
  listed?: ListedConversations;
}

/** By conversation, the ids of the mails that move, or none where all of them do. */
export type ListedConversations = ReadonlyMap<string, readonly string[]>;

type FolderCounts = Readonly<Record<string, number>>;

const { deleted, hidden } = SystemFolderIds;

const isOwn = (folderId: string) =>
  folderId === SystemFolderIds.sentitems || folderId === SystemFolderIds.draft;

/**
 * The folder where a command on a conversation was given, and the others that it takes mail from. What the user
 * has sent, is writing or has deleted stays where it is.
 */
export function chooseFolders(
  counts: FolderCounts,
  { fromFolderId, toFolderId }: { fromFolderId?: string; toFolderId?: string },
) {
  const [main] = Object.entries(counts).toSorted(
    ([a, countA], [b, countB]) => Number(isOwn(a)) - Number(isOwn(b)) || countB - countA,
  );
  const home = fromFolderId ?? main?.[0];
  const elsewhere = Object.keys(counts).filter((id) => ![home, toFolderId].includes(id));
  const others = elsewhere.filter((id) => !(isOwn(id) || id === deleted || id === hidden));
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

export interface MovingMails {
  sessionId: string;
  /** What the command takes, from the folder where it was given and from others. */
  mails: IMailData[];
  others: IMailData[];
  /** Whether the conversation leaves that folder. */
  isWhole: boolean;
}

/** What a command takes of each conversation. `isComplete` asks the service, as the cache can lack mail. */
export async function findMovingMails(
  deps: BaseDeps,
  ids: readonly string[],
  scope: ConversationScope & { toFolderId?: string },
  options: { isComplete?: true } = {},
): Promise<EitherResult<MovingMails[]>> {
  const found: MovingMails[] = [];
  for (let start = 0; start < ids.length; start += MoveMailBatchLimit) {
    const slice = ids.slice(start, start + MoveMailBatchLimit);
    const sessions = await Promise.all(slice.map((id) => requestSession(deps, id, options)));
    for (const [index, session] of sessions.entries()) {
      const sessionId = slice[index] ?? '';
      if (session.isErr() && session.value.code !== GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND)
        return session;
      const all = session.isOk() ? session.value.mailList : [];
      const counts = Object.fromEntries(
        [...Map.groupBy(all, ({ folderId }) => folderId)].map(([id, { length }]) => [id, length]),
      );
      const { home, others } = chooseFolders(counts, scope);
      const seen = all.filter((mail) => isSeen(mail, scope.opened?.get(sessionId)));
      const elsewhere = seen.filter(({ folderId }) => others.includes(folderId));
      const here = seen.filter(({ folderId }) => folderId === home);
      const isWhole = here.length === (counts[home ?? ''] ?? 0);
      found.push({ sessionId, mails: [...here, ...elsewhere], others: elsewhere, isWhole });
    }
  }
  return ok(found);
}
