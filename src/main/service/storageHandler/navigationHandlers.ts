/*
 * Answers navigation requests from the local folder and tag tables, and writes folder edits back
 * to them. Reads go through the converters to the shapes that requests return; edits that carry
 * whole folders go through the opposite converter. Failures of the database are passed on as error
 * results, while a query for unsupported data throws.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { NumericBoolean } from 'corvane-interface';
import type { RequestParameters, RequestResponse } from 'corvane-request-routes';
import type { MailFolderDAO, MailTagDAO } from '../storage/dataDb/index.ts';
import type { FolderEditSteps } from './folderEditSteps.ts';
import {
  converCustomMailFolderToStroageFolder,
  convertStorageFolderToMailFolder,
  convertStorageTagToITag,
  staticTags,
} from './navigationRecords.ts';

export const createGetAllMailFolders = (folderDAO: MailFolderDAO) => () =>
  folderDAO.getAll().applyOnOk((folders) => folders.map(convertStorageFolderToMailFolder));

export const createGetAllMailTag = (tagDAO: MailTagDAO) => () =>
  tagDAO.getAll().applyOnOk((tags) => tags.map(convertStorageTagToITag));

/** Serves the navigation from data.db, which holds neither POP accounts nor stacks. */
export function createGetNavigationHandler(folderDAO: MailFolderDAO, tagDAO: MailTagDAO) {
  const getFolders = createGetAllMailFolders(folderDAO);
  const getTags = createGetAllMailTag(tagDAO);
  return (
    query: RequestParameters<'NavigateGetMailNavData'>,
  ): EitherResult<RequestResponse<'NavigateGetMailNavData'>> => {
    if (query.queryPop === NumericBoolean.True || query.queryStack === NumericBoolean.True) {
      throw new Error('do not support queryPop/queryStack parameters.');
    }
    // Folders that were not requested are undefined and leave no key in the answer, whereas a
    // requested but empty list is still sent as `folders: []`.
    const folders = query.queryFolder === NumericBoolean.True ? getFolders() : ok(undefined);
    if (folders.isErr()) return folders;
    const tags = query.queryTag === NumericBoolean.True ? getTags() : ok([]);
    if (tags.isErr()) return tags;
    // The static tags are added even when no tags were requested: with queryTag off, the answer
    // holds just those four.
    return ok({
      ...(folders.value && { folders: folders.value }),
      tags: [...tags.value, ...staticTags],
    });
  };
}

export function createCreateMailFolderHandler(
  folderDAO: MailFolderDAO,
): FolderEditSteps['createFolder'] {
  // The folder comes from the response and not from the parameters, so the stored record has the
  // id that the service returned.
  return async (_parameters, { folder }) =>
    folderDAO.addOrReplace(converCustomMailFolderToStroageFolder(folder));
}

export function createRenameMailFolderHandler(
  folderDAO: MailFolderDAO,
): FolderEditSteps['renameFolder'] {
  return async ({ folderId, name }) => {
    const renamed = folderDAO.renameCustomFolder(folderId, name);
    // The value is a count: 1 passes through as success, while 0 means that no custom folder
    // matched and becomes an error.
    if (renamed.isErr() || renamed.value > 0) return renamed;
    return err({
      code: GlobalErrCode.STORAGE_DATA_NOT_FOUND,
      reason: `rename mail folder failed, cause folder id:${folderId} name:${name} not found`,
    });
  };
}

export function createRemoveFolderHandler(
  folderDAO: MailFolderDAO,
): FolderEditSteps['removeFolder'] {
  return async ({ folderId }) => folderDAO.deleteCustomFolder(folderId);
}

export function createChangeMailFolderOrderHandler(
  folderDAO: MailFolderDAO,
): FolderEditSteps['changeFolderOrder'] {
  // All updates run before the search for a failure begins, so one failed folder does not keep the
  // later ones from being stored. The first error is returned; an empty or absent list gives ok.
  return async (_parameters, { folders = [] }) =>
    folders
      .map((folder) => folderDAO.update(converCustomMailFolderToStroageFolder(folder)))
      .find((result) => result.isErr()) ?? ok();
}

/** Repeats in data.db a folder edit that the service has confirmed. */
export function createFolderEditSteps(folderDAO: MailFolderDAO): FolderEditSteps {
  return {
    createFolder: createCreateMailFolderHandler(folderDAO),
    renameFolder: createRenameMailFolderHandler(folderDAO),
    removeFolder: createRemoveFolderHandler(folderDAO),
    changeFolderOrder: createChangeMailFolderOrderHandler(folderDAO),
  };
}
