import type { EitherResult } from 'corvane-err-utils';
import type { RequestClient, RequestParameters, RequestResponse } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import type { FolderEditStep, FolderEditSteps, FolderKey } from '../storageHandler/index.ts';

/** Changes of folders: first at the service, then in the local database. */
export function createFolderRoutes(
  requestFromService: RequestClient['request'],
  storage: FolderEditSteps,
): Partial<RequestRoutes> {
  const edit =
    <Key extends FolderKey>(key: Key, store: FolderEditStep<Key>) =>
    async (parameters: RequestParameters<Key>): Promise<EitherResult<RequestResponse<Key>>> => {
      const response = await requestFromService(key, parameters);
      if (response.isErr()) return response;
      const stored = await store(parameters, response.value);
      return stored.isErr() ? stored : response;
    };

  return {
    NavigateCreateFolder: edit('NavigateCreateFolder', storage.createFolder),
    NavigateRenameFolder: edit('NavigateRenameFolder', storage.renameFolder),
    NavigateRemoveFolder: edit('NavigateRemoveFolder', storage.removeFolder),
    NavigateChangeFolderOrder: edit('NavigateChangeFolderOrder', storage.changeFolderOrder),
    NavigateSortFolders: edit('NavigateSortFolders', storage.changeFolderOrder),
  };
}
