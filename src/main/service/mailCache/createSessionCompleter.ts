import { type EitherResult, ok } from 'corvane-err-utils';
import { LRUCache } from 'lru-cache';
import type { FolderStates } from './createFolderStates.ts';
import { mailReadError } from './databaseErrors.ts';
import { compensationMailDetailFromServer } from './fetchMailDetail.ts';
import type { MailReaderDependencies } from './mailReader.ts';

/**
 * Folders are cached only back to their cursors, so a cached conversation may lack older mails.
 * Returns a function that fetches them; the pages learn of them like of any other change.
 */
export function createSessionCompleter(
  dependencies: MailReaderDependencies,
  folders: FolderStates,
) {
  const { storage, repository, serviceClient } = dependencies;
  const checked = new LRUCache<string, true>({ max: 5000 });

  async function fetchMissingMails(sessionId: string): Promise<EitherResult<unknown>> {
    const cached = storage.attempt(
      () => ({
        mayLackMail: repository
          .getCachedFolderIds()
          .some((id) => repository.getHistory(id)?.hasMore !== false),
        itemIds: new Set(repository.findBySessionId(sessionId).map(({ itemId }) => itemId)),
      }),
      mailReadError,
    );
    if (cached.isErr() || !cached.value.mayLackMail) return cached;
    const loaded = await serviceClient.request('MailLoadSession', { sessionId });
    if (loaded.isErr()) return loaded;
    const missing = loaded.value.session?.mailList.filter(
      ({ mailId }) => !cached.value.itemIds.has(mailId),
    );
    for (const { folderId, mailId } of missing ?? []) {
      const folder = await folders.getSyncInstance(folderId);
      if (folder.isErr()) return folder;
      const added = await folder.value.addOlderMail(() =>
        compensationMailDetailFromServer(dependencies, mailId),
      );
      if (added.isErr()) return added;
    }
    return ok();
  }

  return async (sessionId: string): Promise<void> => {
    if (checked.has(sessionId)) return;
    checked.set(sessionId, true);
    const fetched = await fetchMissingMails(sessionId);
    if (fetched.isErr()) checked.delete(sessionId);
  };
}
