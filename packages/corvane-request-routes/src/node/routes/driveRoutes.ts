import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import { dayjs } from 'corvane-utils';
import type { TemporaryFile } from '../../contracts/convertedBodies.ts';
import type { DriveFileItem } from '../../contracts/driveRequests.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** The net drive and the temporary file space. */
export const createDriveRoutes: RouteFamily = ({ call, callNewer, getRoutesConfig }) => ({
  async DriveQueryFileList({ cursor, ...query }) {
    const { enableBigAttachItemQuery } = await getRoutesConfig();
    const isTemporary = query.storageType === QueryMimeItemsStorageTypes.LargeAttachment;
    if (!enableBigAttachItemQuery || !isTemporary) return call('DriveQueryFileList', query);

    const { storageOwner, length } = query;
    const response = await callNewer(
      'DriveQueryFileList',
      { cursor, size: Number(length), $select: 'expiresInSeconds' },
      { ids: { storageOwner } },
    );
    return response.applyOnOk(({ items, ...page }) => ({
      ...page,
      dataList: items.map((item) => toFileItem(item, storageOwner)),
      displayQueryTime: '',
    }));
  },
});

/** The file as the net drive's lists have it. */
function toFileItem(file: TemporaryFile, owner: string): DriveFileItem {
  const { id, name, size, modifiedTime, expiresInSeconds, neverExpires, type } = file;
  return {
    id,
    subject: name,
    size,
    clientExtraInfo: {
      encFullDisplayTime: modifiedTime ? dayjs(modifiedTime).format('YYYY-MM-DD HH:mm') : '',
    },
    remainTime: (expiresInSeconds ?? 0) * 1000,
    expiresInSeconds,
    neverExpires,
    owner,
    parentId: file.parentId ?? '',
    path: '',
    isDir: type === 'FOLDER',
    creator: { displayName: '', displayEmail: '' },
  };
}
