import { SystemFolderIds } from 'corvane-core-sdk/constants';
import type { RequestKey } from 'corvane-interface';
import type { RequestRecord } from 'corvane-request-routes';
import { jsonParse } from 'corvane-spec';
import { LRUCache } from 'lru-cache';

/** On a slow network, stale data now is better: the pages are told when the change arrives. */
const longestWaitMs = 500;

const mailWriteKeys: ReadonlySet<RequestKey> = new Set([
  'MailOperateMails',
  'MailSendMail',
  'MailSaveMail',
  'MailForwardMail',
  'MailImportEmlFile',
  'CancelDelaySendMail',
  'CopyMail',
  'NavigateClearFolder',
  'NavigateRemoveFolder',
  'NavigateRemoveTag',
]);

export type WriteTracker = ReturnType<typeof createWriteTracker>;

/**
 * The user's own changes reach the cache only by synchronisation. Reads that follow one wait for
 * it briefly, so that a mail that was just deleted does not flash up again.
 */
export function createWriteTracker({
  syncFolder,
  syncNavigation,
}: {
  syncFolder(folderId: string): Promise<unknown>;
  syncNavigation(): void;
}) {
  const syncsSinceLastWrite = new Map<string, Promise<unknown>>();
  const writtenIds = new LRUCache<string, true>({ max: 1000, ttl: 60_000 });
  let lastWriteAt = -Infinity;
  let lastListedFolderId: string | undefined;

  function waitForFolder(folderId: string): Promise<unknown> | undefined {
    if (performance.now() - lastWriteAt > writtenIds.ttl) return undefined;
    const syncing =
      syncsSinceLastWrite.get(folderId) ??
      new Promise<void>((resolve) => {
        const timer = setTimeout(resolve, longestWaitMs);
        void syncFolder(folderId).then(() => resolve(clearTimeout(timer)));
      });
    syncsSinceLastWrite.set(folderId, syncing);
    return syncing;
  }

  return {
    /** Call after every successful request. */
    noteRequest(key: RequestKey, parameters: RequestRecord): void {
      if (!mailWriteKeys.has(key)) return;
      for (const id of [parameters.mails, parameters.sessions].flatMap(parseIds)) {
        writtenIds.set(id, true);
      }
      lastWriteAt = performance.now();
      syncsSinceLastWrite.clear();
      // Push usually does this too, but it may be down.
      syncNavigation();
      if (lastListedFolderId !== undefined) void waitForFolder(lastListedFolderId);
      if (key === 'MailSendMail') void waitForFolder(SystemFolderIds.sentitems);
    },

    async beforeListing(folderId: string): Promise<void> {
      lastListedFolderId = folderId;
      await waitForFolder(folderId);
    },

    async beforeReading(mails: { itemId: string; sessionId: string; folderId: string }[]) {
      const written = mails.filter(
        ({ itemId, sessionId, folderId }) =>
          writtenIds.has(itemId) ||
          writtenIds.has(sessionId) ||
          // Each save gives a draft another id. Editing a stale copy would lose what was written.
          folderId === SystemFolderIds.draft,
      );
      await Promise.all(written.map(({ folderId }) => waitForFolder(folderId)));
    },
  };
}

export function parseIds(json: unknown): string[] {
  const parsed = jsonParse(typeof json === 'string' ? json : '[]');
  return parsed.isOk() && Array.isArray(parsed.value) ? parsed.value.map(String) : [];
}
