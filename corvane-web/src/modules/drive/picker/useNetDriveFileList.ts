import type { NetDriveFileListParams, NetDriveFileListValue } from 'corvane-core-sdk';
import { useEffect, useRef, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

const loading: NetDriveFileListValue = { entries: [], isLoading: true, hasMore: true };

export function useNetDriveFileList(
  params: Omit<NetDriveFileListParams, 'parentId'> & { folderId?: string },
) {
  const { owner, driveType, folderId: parentId, tagId, keyword, pageSize } = params;
  const { driveSDK } = useCoreSDK();
  const model = useRef<ReturnType<typeof driveSDK.getNetDriveFileListRM>>(undefined);
  const [{ entries, ...state }, setValue] = useState(loading);
  useEffect(() => {
    const list = driveSDK.getNetDriveFileListRM({
      owner,
      driveType,
      parentId,
      tagId,
      keyword,
      pageSize,
    });
    model.current = list;
    setValue(list.value);
    return list.onUpdate(setValue);
  }, [driveSDK, owner, driveType, parentId, tagId, keyword, pageSize]);
  return { ...state, fileList: entries, loadMore: () => void model.current?.loadMore() };
}
