/*
 * Handles mail operations, treating the two read-state ones apart from the rest. Other operations
 * go straight to the service once their mail ids are brought up to date. A read mark is sent at
 * once when possible; when it has to wait, or the network fails, it is kept in local storage, the
 * folders' unread counts are adjusted and an empty success is returned. The local counts thus
 * change only for marks that were kept here.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { RpcMailOperation } from 'corvane-interface';
import type { RequestClient } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import type { NavigationSync } from '../incrementalSync/index.ts';
import { isMailFetchNetworkFailure, type ReadMark } from '../mailCache/index.ts';
import type { DraftIds } from '../outgoingMail/index.ts';
import { parseIds } from './createWriteTracker.ts';
import type { LocalMail } from './localMail.ts';

/**
 * An operation missing from this map is no read mark and is never kept locally.
 */
const readStates = new Map<string, boolean>([
  [RpcMailOperation.MarkRead, true],
  [RpcMailOperation.MarkUnread, false],
]);

/**
 * Lets mail be marked as read or unread without the service, which learns of it later. A draft is found by the
 * ids that it had before its latest saves, too.
 */
export function createReadStateRoutes(
  requestFromService: RequestClient['request'],
  draftIds: Pick<DraftIds, 'waitForLatestMailIds'>,
  { storage, isOnline, failWhenOffline, sendReadMarks }: LocalMail,
  { folderDAO, updateFolderUnreadCount }: NavigationSync,
): Partial<RequestRoutes> {
  // A folder that is unknown or can't be read is skipped. The count stops at zero: 1 unread with a
  // difference of -3 gives 0.
  function changeUnreadCount(folderId: string, difference: number): void {
    const folder = folderDAO.queryById(folderId);
    if (folder.isErr() || !folder.value) return;
    const { type: folderType, unread = 0 } = folder.value;
    const unreadCount = Math.max(0, unread + difference);
    updateFolderUnreadCount({ folderId, folderType, unreadCount });
  }

  function keepMark(mark: ReadMark): EitherResult<undefined> {
    const kept = storage.keepReadMark(mark);
    if (kept.isErr()) return kept;
    // Storage returns folder ids with repeats, one for each change. For ['a', 'a', 'b'] and a read
    // mark, folder a changes by -2 and b by -1.
    for (const [folderId, mails] of Map.groupBy(kept.value, (id) => id)) {
      changeUnreadCount(folderId, mark.isRead ? -mails.length : mails.length);
    }
    sendReadMarks();
    return ok();
  }

  return {
    async MailOperateMails(given) {
      const mailIds = await draftIds.waitForLatestMailIds(parseIds(given.mails));
      // Without mails the parameters stay as given, so no empty list is added to them.
      const parameters = given.mails ? { ...given, mails: JSON.stringify(mailIds) } : given;
      const isRead = readStates.get(parameters.op);
      const send = () => requestFromService('MailOperateMails', parameters);
      if (isRead === undefined) return send();
      // A later mark must not overtake one that is still waiting.
      const mustWait = storage.hasUnsentReadMarks() || !isOnline();
      const sent = mustWait ? undefined : await failWhenOffline(send());
      // Only a network failure leads on to the local mark; a success or any other error is the
      // final answer.
      if (sent && (sent.isOk() || !isMailFetchNetworkFailure(sent.value))) return sent;
      const sessionIds = parseIds(parameters.sessions);
      const kept = keepMark({ mailIds, sessionIds, isRead });
      // If the mark can't be kept, the page gets the earlier failure, or the request is sent now
      // if it has not been tried.
      return kept.isOk() ? ok({}) : (sent ?? send());
    },
  };
}
