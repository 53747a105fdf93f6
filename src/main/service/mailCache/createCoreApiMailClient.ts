import { type EitherResult, ok } from 'corvane-err-utils';
import { CoreApiRequestClient } from 'corvane-incremental-sync';
import { MailRepository } from '../storage/mailDb/index.ts';
import { batchFolderRequests } from './batchFolderRequests.ts';
import { createBodyGaps } from './createBodyGaps.ts';
import { createFolderStates } from './createFolderStates.ts';
import { createMovedMails } from './createMovedMails.ts';
import { createSessionCompleter } from './createSessionCompleter.ts';
import { createUnsentReadMarks } from './createUnsentReadMarks.ts';
import { mailReadError } from './databaseErrors.ts';
import type { FolderCacheProgress, FolderSyncDependencies } from './FolderSyncStorage.ts';
import { createMailReader, type MailReaderDependencies } from './mailReader.ts';
import { createMailWindows } from './mailWindows.ts';
import { createOfflineMailAccess } from './offlineMailAccess.ts';

export type { CoreApiSession } from './mailReader.ts';

export type CoreApiMailClientDependencies = Omit<
  FolderSyncDependencies & MailReaderDependencies,
  'coreApi' | 'repository' | 'movedMails' | 'bodyGaps'
>;

export type CoreApiMailClient = ReturnType<typeof createCoreApiMailClient>;

/** One account's mail cache: the only writer of `StorageMail`, and the way to read it. */
export function createCoreApiMailClient(given: CoreApiMailClientDependencies) {
  const { storage } = given;
  const repository = new MailRepository(storage.connection);
  const coreApi = batchFolderRequests(new CoreApiRequestClient(given.coreApiHttpClient));
  const movedMails = createMovedMails(repository);
  const bodyGaps = createBodyGaps();
  const dependencies = { ...given, repository, coreApi, movedMails, bodyGaps };
  const folders = createFolderStates(dependencies);
  const reader = createMailReader(dependencies);
  const { saveBodies: _saveBodies, ...reads } = reader;

  return {
    ...reads,
    ...createMailWindows(dependencies, folders),
    ...createOfflineMailAccess(dependencies, reader),
    ...createUnsentReadMarks(dependencies),
    completeSession: createSessionCompleter(dependencies, folders),
    bodyGaps,
    takeRemovedIds: movedMails.takeRemovedIds,
    getSyncInstance: folders.getSyncInstance,
    syncFolder: folders.syncFolder,

    getFolderCacheProgress: (folderId: string) => folders.peek(folderId).getCacheProgress(),

    /** Caches the next older page of a folder. */
    async loadMoreFolder(folderId: string): Promise<EitherResult<FolderCacheProgress>> {
      const folder = await folders.getSyncInstance(folderId);
      if (folder.isErr()) return folder;
      return folder.value.getLoadMore()?.() ?? folder.value.getCacheProgress();
    },

    /** False while the folder's cache cannot follow the service: corruption, or a full disk. */
    isFolderWritable: (folderId: string) =>
      !storage.isDamaged() && !folders.peek(folderId).hasWriteFailed,

    /** Drops the mail of every other folder, which no longer exists at the service. */
    async retainFolders(folderIds: readonly string[]): Promise<EitherResult<undefined>> {
      const cached = storage.attempt(() => repository.getCachedFolderIds(), mailReadError);
      if (cached.isErr()) return cached;
      for (const folderId of new Set(cached.value).difference(new Set(folderIds))) {
        const cleared = await folders.peek(folderId).clear();
        if (cleared.isErr()) return cleared;
      }
      return ok();
    },
  };
}
