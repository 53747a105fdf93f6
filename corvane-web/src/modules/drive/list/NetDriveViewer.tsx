import { type DriveAddress, NetDriveType, ShareInParentIdInRequestParams } from 'corvane-core-sdk';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useNetDriveFileList } from '../picker/useNetDriveFileList.ts';
import {
  NetDriveFileListViewer,
  type NetDriveFileListViewerProps,
} from './NetDriveFileListViewer.tsx';

const Column = styled.div`
  display: flex;
  flex-direction: column;
  height: 100%;
`;

export interface NetDriveViewerProps
  extends DriveAddress,
    Pick<
      NetDriveFileListViewerProps,
      'isShowCreator' | 'enableShare' | 'onSubFolderClick' | 'createFolderEditor' | 'onUpload'
    > {
  folderId?: string;
  tagId?: string;
  header?: ReactNode;
}

/** One folder or tag of a drive, with all operations on its items. */
export function NetDriveViewer({ header, ...props }: NetDriveViewerProps) {
  const { owner, driveType, folderId, tagId } = props;
  return (
    <Column>
      {header}
      <Listing key={[owner, driveType, folderId, tagId].join()} {...props} />
    </Column>
  );
}

function Listing({ folderId, tagId, ...props }: Omit<NetDriveViewerProps, 'header'>) {
  const { owner, driveType } = props;
  const { t } = useTranslation();
  const list = useNetDriveFileList({ owner, driveType, folderId, tagId });
  const isStation = driveType === NetDriveType.FileTransferStation;
  const isSharedIn = folderId === ShareInParentIdInRequestParams;

  function getEmptyText() {
    if (isStation) return t('drive.transfer.station.empty');
    if (isSharedIn) return t('drive.share.in.empty');
    return t(tagId ? 'drive.share.out.empty' : 'drive.folder.empty');
  }

  return (
    <NetDriveFileListViewer
      {...props}
      {...list}
      disableMove={isStation || isSharedIn}
      isSharedIn={isSharedIn}
      emptyText={getEmptyText()}
    />
  );
}
