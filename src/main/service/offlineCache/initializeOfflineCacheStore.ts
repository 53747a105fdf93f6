/*
 * Prepares the content store of an account's offline cache in three steps: get the manifest
 * repository, create the store on it, and reconcile the store. The first failing step ends the
 * sequence, and its error is returned. Callers thus receive a store that has already been
 * reconciled.
 */
import { type EitherResult, GlobalErrCode } from 'corvane-err-utils';
import { getLogger } from '../../monitor/logger.ts';
import {
  createResourceContentStore,
  type ResourceContentStore,
} from '../resourceContentStore/index.ts';
import { createManifestRepository, type MailItemStorage } from '../storage/mailDb/index.ts';

const logger = getLogger('main.service.offlineCache');

export async function initializeOfflineCacheStore(
  accountRootPath: string,
  mailItemStorage: MailItemStorage,
): Promise<EitherResult<ResourceContentStore>> {
  const repository = mailItemStorage.attempt(
    () => createManifestRepository(mailItemStorage),
    () => ({
      code: GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR,
      reason: 'get offline attachment cache manifest repository failed',
    }),
  );
  if (repository.isErr()) return repository;
  const manifestRepository = repository.value;
  const store = await createResourceContentStore({ accountRootPath, manifestRepository });
  if (store.isErr()) return store;
  const reconciled = await store.value.reconcile();
  if (reconciled.isErr()) return reconciled;
  // Files that could not be cleaned up don't make the store unusable, so they are logged and the
  // opening still succeeds.
  for (const { code } of reconciled.value.cleanupFailures) {
    logger.warn('reconcile cache cleanup failed', code);
  }
  return store;
}
