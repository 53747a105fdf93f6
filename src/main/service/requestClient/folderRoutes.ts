import type { EitherResult } from 'corvane-err-utils';
import type { RequestAnswer, RequestClient, RequestParameters } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';

/** Repeats in the local database what the service has done to the folders. */
export interface FolderEditSteps {
  createFolder: FolderEditStep<'NavigateCreateFolder'>;
  renameFolder: FolderEditStep<'NavigateRenameFolder'>;
  removeFolder: FolderEditStep<'NavigateRemoveFolder'>;
  changeFolderOrder: FolderEditStep<'NavigateChangeFolderOrder' | 'NavigateSortFolders'>;
}

type FolderKey =
  | 'NavigateCreateFolder'
  | 'NavigateRenameFolder'
  | 'NavigateRemoveFolder'
  | 'NavigateChangeFolderOrder'
  | 'NavigateSortFolders';

type FolderEditStep<Key extends FolderKey> = (
  parameters: RequestParameters<Key>,
  answer: RequestAnswer<Key>,
) => Promise<EitherResult<unknown>>;

/** Changes of folders: first at the service, then in the local database. */
export function createFolderRoutes(
  askService: RequestClient['request'],
  storage: FolderEditSteps,
): Partial<RequestRoutes> {
  const edit =
    <Key extends FolderKey>(key: Key, store: FolderEditStep<Key>) =>
    async (parameters: RequestParameters<Key>): Promise<EitherResult<RequestAnswer<Key>>> => {
      const answer = await askService(key, parameters);
      if (answer.isErr()) return answer;
      const stored = await store(parameters, answer.value);
      return stored.isErr() ? stored : answer;
    };

  return {
    NavigateCreateFolder: edit('NavigateCreateFolder', storage.createFolder),
    NavigateRenameFolder: edit('NavigateRenameFolder', storage.renameFolder),
    NavigateRemoveFolder: edit('NavigateRemoveFolder', storage.removeFolder),
    NavigateChangeFolderOrder: edit('NavigateChangeFolderOrder', storage.changeFolderOrder),
    NavigateSortFolders: edit('NavigateSortFolders', storage.changeFolderOrder),
  };
}
