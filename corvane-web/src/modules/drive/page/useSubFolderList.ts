import type { DriveAddress } from 'corvane-core-sdk';
import { useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import type { FolderStep } from '../picker/FileListViewer.tsx';

/**
 * The folders from the top of a drive down to `folderId`, which is absent at the top. A path that
 * the user has walked is known at once; after Back or a restart it comes from the service, and "…"
 * stands in until then, as the drive's top would be the wrong folder.
 */
export function useSubFolderList({ owner, driveType }: DriveAddress, folderId: string | undefined) {
  const { driveSDK } = useCoreSDK();
  const [known, setKnown] = useState<readonly FolderStep[]>([]);
  const subFolderList = known.slice(0, known.findIndex(({ id }) => id === folderId) + 1);
  const missingId = subFolderList.length === 0 ? folderId : undefined;

  useEffect(() => {
    if (!missingId) return;
    let isCurrent = true;
    void driveSDK.getNetDriveFolderPath({ owner, driveType, folderId: missingId }).then((path) => {
      if (isCurrent && path.isOk()) setKnown(path.value);
    });
    return () => {
      isCurrent = false;
    };
  }, [driveSDK, owner, driveType, missingId]);

  /** Call it before showing a folder that was clicked in the list or in the path. */
  function noteVisit(folder: FolderStep) {
    if (missingId || subFolderList.some(({ id }) => id === folder.id)) return;
    setKnown([...subFolderList, folder]);
  }

  return { subFolderList: missingId ? [{ id: missingId, name: '…' }] : subFolderList, noteVisit };
}
