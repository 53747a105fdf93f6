import { type EitherResult, isNotFound } from 'corvane-err-utils';
import type { RequestClient, RequestParameters, RequestResponse } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import { getLogger } from '../../monitor/logger.ts';
import type { NavigationSync } from '../incrementalSync/index.ts';
import type { FolderEditStep, FolderEditSteps, FolderKey } from '../storageHandler/index.ts';

const logger = getLogger('main.service.requestClient');

/** Changes of folders: first at the service, then in the local database. */
export function createFolderRoutes(
  requestFromService: RequestClient['request'],
  storage: FolderEditSteps,
  syncFolders: NavigationSync['syncFolders'],
): Partial<RequestRoutes> {
  const edit =
    <Key extends FolderKey>(key: Key, store: FolderEditStep<Key>) =>
    async (parameters: RequestParameters<Key>): Promise<EitherResult<RequestResponse<Key>>> => {
      const response = await requestFromService(key, parameters);
      if (response.isErr()) {
        // It may have been removed by an attempt whose response got lost.
        if (isNotFound(response.value)) await syncFolders();
        return response;
      }
      const stored = await store(parameters, response.value);
      if (stored.isErr()) {
        // The edit stands, so reporting a failure would make the user repeat it.
        logger.warn(`storing a folder edit failed. key: ${key}, code: ${stored.value.code}`);
        await syncFolders();
      }
      return response;
    };

  return {
    NavigateCreateFolder: edit('NavigateCreateFolder', storage.createFolder),
    NavigateRenameFolder: edit('NavigateRenameFolder', storage.renameFolder),
    NavigateRemoveFolder: edit('NavigateRemoveFolder', storage.removeFolder),
    NavigateChangeFolderOrder: edit('NavigateChangeFolderOrder', storage.changeFolderOrder),
    NavigateSortFolders: edit('NavigateSortFolders', storage.changeFolderOrder),
  };
}
