/*
 * Shows one folder of a group's drive by joining a header, a file list and an upload dialog over
 * the same owner. The current folder comes from the props and is not kept here, so a folder click
 * in the list goes to the caller's onFolderClick. Folder creation starts from the header, but its
 * editor appears in the list.
 */
import { NetDriveType } from 'corvane-core-sdk';
import { useState } from 'react';
import { useAttachmentUploadPermissions } from '#web/hooks/index.ts';
import { NetDriveViewer } from '../list/NetDriveViewer.tsx';
import { useCreateNetDriveFolder } from '../operations/useCreateNetDriveFolder.ts';
import { UploadFileModal } from '../upload/UploadFileModal.tsx';
import { DriveHeader } from './DriveHeader.tsx';
import {
  getFolderPathText,
  type NetDriveFolderNavigationProps,
} from './NetDriveFolderNavigation.tsx';

export interface GroupDriveProps extends Omit<NetDriveFolderNavigationProps, 'driveName'> {
  groupEmail: string;
  groupName: string;
  folderId: string;
}

/** A group's drive without the drive tab's navigation. */
export function GroupDrive({ groupEmail: owner, groupName, folderId, ...rest }: GroupDriveProps) {
  const drive = { owner, driveType: NetDriveType.NetDisk };
  // The group's name serves as the drive name, so the folder name in the upload dialog starts with
  // it: folder Q1 of group Sales gives /Sales/Q1.
  const path = { ...rest, driveName: groupName };
  const creation = useCreateNetDriveFolder({ owner });
  const [isUploadVisible, setIsUploadVisible] = useState(false);
  const canUpload = useAttachmentUploadPermissions().netDriveUploadPermission === 'allowed';
  // Without the permission this is undefined and not a function that does nothing. The header and
  // the list get the same value, so they cannot disagree.
  const onUpload = canUpload ? () => setIsUploadVisible(true) : undefined;
  const header = (
    <DriveHeader
      {...drive}
      {...path}
      onUpload={onUpload}
      onCreateFolder={() => creation.startCreateNetDriveFolder({ parentFolderId: folderId })}
    />
  );
  return (
    <>
      <NetDriveViewer
        {...drive}
        isShowCreator
        folderId={folderId}
        header={header}
        createFolderEditor={creation.getEditorIn(folderId)}
        onSubFolderClick={path.onFolderClick}
        onUpload={onUpload}
      />
      <UploadFileModal
        {...drive}
        folderId={folderId}
        folderName={getFolderPathText(path)}
        visible={isUploadVisible}
        onHide={() => setIsUploadVisible(false)}
      />
    </>
  );
}
