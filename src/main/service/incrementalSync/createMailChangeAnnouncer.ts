import { setImmediate as nextTurn } from 'node:timers/promises';
import { type NewMailEntry, PushEventName } from 'corvane-core-sdk/events';
import type { CoreApiMail } from 'corvane-incremental-sync';
import { LRUCache } from 'lru-cache';
import type { MailChange, MailSyncEvents } from '../mailCache/index.ts';
import { getStableId, getTagList, transformRcp } from '../mailConversion/index.ts';
import type { MailFolderDAO } from '../storage/dataDb/index.ts';
import { convertStorageFolderToMailFolder } from '../storageHandler/index.ts';
import type { DispatchToPages, NewMail } from './syncEvents.ts';

/** Each event makes the pages reload a list. */
const eventIntervalMs = 1000;
/** Long enough for both folders of a move to have been synchronised. */
const gatherMs = 30;
const sliceMs = 8;
/** Allows for mail that took its time, and for a clock that differs from the service's. */
const clockToleranceMs = 10 * 60_000;

interface Dependencies {
  dispatch: DispatchToPages;
  notify(mail: NewMail): void;
  folderDAO: Pick<MailFolderDAO, 'queryById'>;
  isCachedUnderAnotherId(mail: CoreApiMail): boolean;
  getServiceTime(): number;
}

interface FolderThrottle {
  timer: ReturnType<typeof setTimeout>;
  /** Present while an event is due. */
  changes?: MailChange[];
  /** The due event stands for more than the caching of older mail. */
  isBeyondHistory?: boolean;
}

/** Tells the pages about changed mail, at most once per folder and second, and the user about new mail. */
export function createMailChangeAnnouncer({
  dispatch,
  notify,
  folderDAO,
  isCachedUnderAnotherId,
  getServiceTime,
}: Dependencies): MailSyncEvents & { dispose(): void } {
  const startTick = performance.now();
  let startedAt = Date.now();
  let isDisposed = false;
  const throttles = new Map<string, FolderThrottle>();
  // A move arrives as a removal and an addition, in either order and from different folders.
  const recentlyRemoved = new LRUCache<string, true>({ max: 10_000 });

  function schedule(folderId: string, changes: MailChange[], historyOnly = false): void {
    const throttle = throttles.get(folderId) ?? { timer: setTimeout(flush, gatherMs, folderId) };
    throttle.changes = [...(throttle.changes ?? []), ...changes];
    throttle.isBeyondHistory ||= !historyOnly;
    throttles.set(folderId, throttle);
  }

  function flush(folderId: string): void {
    const { changes, isBeyondHistory } = throttles.get(folderId) ?? {};
    if (!changes) {
      throttles.delete(folderId);
      return;
    }
    throttles.set(folderId, { timer: setTimeout(flush, eventIntervalMs, folderId) });
    void announce(folderId, changes, !isBeyondHistory);
  }

  async function announce(
    folderId: string,
    changes: MailChange[],
    historyOnly: boolean,
  ): Promise<void> {
    const arrived: CoreApiMail[] = [];
    const updated = new Set<string>();
    const removed = new Set<string>();
    const sessionIds = new Set<string>();
    const tagIds = new Set<string>();
    let sliceEnd = performance.now() + sliceMs;
    for (const { kind, mail, previous } of changes) {
      // Somebody may have moved thousands.
      if (performance.now() > sliceEnd) {
        await nextTurn();
        if (isDisposed) return;
        sliceEnd = performance.now() + sliceMs;
      }
      const stableId = getStableId(mail);
      sessionIds.add(mail.sessionId);
      for (const tagId of [...getTagList(mail), ...getTagList(previous ?? mail)]) tagIds.add(tagId);
      if (kind === 'updated' || isCachedUnderAnotherId(mail)) updated.add(stableId);
      else if (kind === 'removed') removed.add(stableId);
      else if (recentlyRemoved.has(stableId)) updated.add(stableId);
      else arrived.push(mail);
    }

    // This computer's clock may have been ahead at the start. The ticks lack the time that it slept.
    startedAt = Math.min(startedAt, getServiceTime() - (performance.now() - startTick));
    const stored = folderDAO.queryById(folderId);
    const folder = stored.isOk() ? stored.value : undefined;
    // Older mail was moved here from beyond the cache, or imported.
    const isNews = (mail: CoreApiMail) => !mail.read && mail.date >= startedAt - clockToleranceMs;
    const news = arrived.filter(isNews);
    dispatch(PushEventName.MailIncrementUpdate, {
      affectedFolders: [{ id: folderId, unread: folder?.unread ?? 0 }],
      affectedTags: [...tagIds].map((id) => ({ id })),
      newStableIds: toEntries(folderId, news),
      silenceNewStableIds: toEntries(
        folderId,
        arrived.filter((mail) => !isNews(mail)),
      ),
      updatedStableIds: [...updated.difference(removed)],
      removedStableIds: [...removed],
      affectedSessionIds: [...sessionIds],
      ...(historyOnly && { historyOnly }),
    });

    const [newest] = news.sort((a, b) => b.date - a.date);
    if (newest && folder && convertStorageFolderToMailFolder(folder).notify) {
      const { itemId: mailId, subject = '', summary = '', from } = newest;
      const otherCount = news.length - 1;
      notify({ folderId, mailId, subject, summary, from: transformRcp(from), otherCount });
    }
  }

  return {
    onFolderSnapshotChanged: (folderId, options) => schedule(folderId, [], options?.historyOnly),
    onMailsChanged(folderId, changes) {
      for (const { kind, mail } of changes) {
        if (kind === 'removed') recentlyRemoved.set(getStableId(mail), true);
      }
      schedule(folderId, changes);
    },
    dispose() {
      isDisposed = true;
      for (const { timer } of throttles.values()) clearTimeout(timer);
    },
  };
}

function toEntries(folderId: string, mails: CoreApiMail[]): Record<string, NewMailEntry[]> {
  const entries = mails.map((mail) => ({ id: getStableId(mail), sessionId: mail.sessionId }));
  return entries.length > 0 ? { [folderId]: entries } : {};
}
