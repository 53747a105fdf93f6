import { type EitherResult, ok } from 'corvane-err-utils';
import { profileToPerson } from 'corvane-spec';
import { getPreviewMeta } from '../attachment/getPreviewMeta.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { MailAttachmentType } from '../mail/compose/attachments/mailAttachment.ts';
import type { DriveFileReference } from './driveChanges.ts';
import {
  type DriveAddress,
  getStorageTypeByNetDriveType,
  netDiskOf,
  toStorage,
} from './driveTypes.ts';

type Deps = Pick<SdkDeps, 'requestClient' | 'getUserSettingField'>;
type FolderReference = DriveAddress & { folderId: string };

export interface NetDriveFolderInfo {
  name: string;
  description: string;
  /** Of everything inside the folder. */
  sizeByte: number;
  subItemCount: number;
  updateTime: string;
  createTime: string;
}

export async function getNetDriveFolderInfo(
  { requestClient }: Deps,
  { owner, folderId }: { owner: string; folderId: string },
): Promise<EitherResult<NetDriveFolderInfo>> {
  const parameters = { ...netDiskOf(owner), itemId: folderId };
  const response = await requestClient.request('DriveQueryFolderInfo', parameters);
  if (response.isErr()) return response;
  const { data } = response.value;
  // It prepares a large table as soon as it loads.
  const { decode } = await import('html-entities');
  return ok({
    name: data.subject,
    description: data.summary ?? '',
    sizeByte: data.subItemSize,
    subItemCount: data.subItemCount,
    updateTime: decode(data.clientExtraInfo?.encFullDisplayTime),
    createTime: decode(data.clientExtraInfo?.encCreateDisplayTime),
  });
}

/** Resolves to the users with whom an item is shared. */
export async function getNetDriveFileInfo(
  { requestClient }: Deps,
  { owner, fileId }: { owner: string; fileId: string },
) {
  const parameters = { ...netDiskOf(owner), itemId: fileId, full: 1 };
  const response = await requestClient.request('DriveQueryFileInfo', parameters);
  return response.applyOnOk(({ data }) => {
    const recipientList = (data?.shareInfo?.aclList ?? []).map(({ rcp }) => profileToPerson(rcp));
    return { shareInfo: { recipientList } };
  });
}

/** Resolves to the folders from below the drive's root down to the given one. */
export async function getNetDriveFolderPath({ requestClient }: Deps, folder: FolderReference) {
  const response = await requestClient.request('DriveGetFolderPath', {
    ...toStorage(folder),
    funcName: 'diskGetAncestors',
    parameters: folder.folderId,
  });
  return response.applyOnOk(({ data = [] }) =>
    data.map(({ id, subject }) => ({ id, name: subject })),
  );
}

/** Resolves to the id under which a folder downloads as one archive. */
export async function getNetDrivePackageId(
  { requestClient }: Deps,
  folder: FolderReference,
): Promise<EitherResult<string>> {
  const response = await requestClient.request('DriveGetPackageId', {
    ...toStorage(folder),
    funcName: 'diskPreparePackage',
    parameters: JSON.stringify([folder.folderId]),
  });
  return response.applyOnOk(({ data }) => data);
}

export async function getNetDrivePreviewMeta(
  deps: Deps,
  { driveType, owner, fileName, fileId }: DriveFileReference & { fileName: string },
) {
  return getPreviewMeta(deps, {
    language: (await deps.getUserSettingField('language')) ?? 'en_US',
    attachment: {
      type: MailAttachmentType.NetDriveAttachment,
      storageType: getStorageTypeByNetDriveType(driveType),
      owner,
      attachmentId: fileId,
      filename: fileName,
      size: 0,
    },
  });
}
