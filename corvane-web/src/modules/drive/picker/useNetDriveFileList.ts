import type { NetDriveFileListParams, NetDriveFileListValue } from 'corvane-core-sdk';
import { useCallback } from 'react';
import { useCoreSDK, useModel } from '#web/hooks/index.ts';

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
  const { entries, ...state } = value;
  return { ...state, fileList: entries, loadMore: () => void model?.loadMore() };
}
