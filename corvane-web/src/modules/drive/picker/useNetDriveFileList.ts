import {
  type NetDriveFileListParams,
  type NetDriveFileListValue,
  NetDrivePageSize,
} from 'corvane-core-sdk';
import { useCallback } from 'react';
import { useCoreSDK, useModel, useReloadWhenShown } from '#web/hooks/index.ts';

const loading: NetDriveFileListValue = { entries: [], isLoading: true, hasMore: true };

export function useNetDriveFileList(
  params: Omit<NetDriveFileListParams, 'parentId'> & { folderId?: string },
) {
  const { owner, driveType, folderId: parentId, tagId, keyword, pageSize } = params;
  const { driveSDK } = useCoreSDK();
  const { model, value = loading } = useModel(
    useCallback(
      () =>
        driveSDK.getNetDriveFileListRM({ owner, driveType, parentId, tagId, keyword, pageSize }),
      [driveSDK, owner, driveType, parentId, tagId, keyword, pageSize],
    ),
  );
  // A reload leaves the first page only, which would lose the user's place further down.
  useReloadWhenShown(model, (list) => list.value.entries.length <= (pageSize ?? NetDrivePageSize));
  const { entries, ...state } = value;
  return { ...state, fileList: entries, loadMore: () => void model?.loadMore() };
}
