import { QueryMimeItemsStorageTypes, requestEndpoints } from 'corvane-interface';
import { dayjs } from 'corvane-utils';
import type { DriveFileItem } from '../../contracts/driveRequests.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** The net drive and the temporary file space. */
export const createDriveRoutes: RouteFamily = ({ call, getRoutesConfig }) => ({
  async DriveQueryFileList({ cursor, ...query }) {
    const endpoint = requestEndpoints.DriveQueryFileList;
    const { enableBigAttachItemQuery } = await getRoutesConfig();
    const isTemporary = query.storageType === QueryMimeItemsStorageTypes.LargeAttachment;
    if (!enableBigAttachItemQuery || !isTemporary || !endpoint.newer) return call(endpoint, query);

    const { storageOwner, length } = query;
    const response = await call<TemporarySpacePage>(
      endpoint.newer,
      { cursor, size: Number(length), $select: 'expiresInSeconds' },
      { ids: { storageOwner } },
    );
    return response.applyOnOk(({ items = [], nextCursor, hasMore = false }) => ({
      dataList: items.flatMap((item) => toFileItem(item, storageOwner) ?? []),
      displayQueryTime: '',
      nextCursor,
      hasMore,
    }));
  },
});

interface TemporarySpacePage {
  items?: TemporaryFile[];
  nextCursor?: string;
  hasMore?: boolean;
}

interface TemporaryFile {
  id?: string;
  name: string;
  size?: number;
  modifiedTime?: string | number;
  expiresInSeconds?: number;
  neverExpires?: boolean;
  parentId?: string;
  type?: string;
}

/** The file as the net drive's lists have it; one without id can be neither fetched nor deleted. */
function toFileItem(file: TemporaryFile, owner: string): DriveFileItem | undefined {
  const { id, name, size = 0, modifiedTime, expiresInSeconds, neverExpires, type } = file;
  if (!id) return undefined;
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
