/*
 * Types the steps that follow a folder request, each fed with that request's parameters and the
 * service's response to it.
 */
import type { EitherResult } from 'corvane-err-utils';
import type { RequestParameters, RequestResponse } from 'corvane-request-routes';

export type FolderKey =
  | 'NavigateCreateFolder'
  | 'NavigateRenameFolder'
  | 'NavigateRemoveFolder'
  | 'NavigateChangeFolderOrder'
  | 'NavigateSortFolders';

export type FolderEditStep<Key extends FolderKey> = (
  parameters: RequestParameters<Key>,
  response: RequestResponse<Key>,
) => Promise<EitherResult<unknown>>;

/** Repeats in the local database what the service has done to the folders. */
export interface FolderEditSteps {
  createFolder: FolderEditStep<'NavigateCreateFolder'>;
  renameFolder: FolderEditStep<'NavigateRenameFolder'>;
  removeFolder: FolderEditStep<'NavigateRemoveFolder'>;
  /**
   * One step takes both routes, so it can rely only on what their parameters and responses have in
   * common.
   */
  changeFolderOrder: FolderEditStep<'NavigateChangeFolderOrder' | 'NavigateSortFolders'>;
}
