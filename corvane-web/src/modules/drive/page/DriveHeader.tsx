import { AddToLOutlinedIcon, UploadOneLOutlinedIcon } from 'corvane-component';
import type { DriveAddress } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  NetDriveFolderNavigation,
  type NetDriveFolderNavigationProps,
} from './NetDriveFolderNavigation.tsx';
import { StorageInfo } from './StorageInfo.tsx';

const Bar = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  height: 56px;
  padding: 0 16px 0 8px;
`;

export interface DriveHeaderProps extends NetDriveFolderNavigationProps, DriveAddress {
  /** Without it, there is no button for a new folder. */
  onCreateFolder?: () => void;
  onUpload?: () => void;
}

export function DriveHeader(props: DriveHeaderProps) {
  const { owner, driveType, onCreateFolder, onUpload, ...path } = props;
  const { t } = useTranslation();
  return (
    <Bar>
      <NetDriveFolderNavigation {...path} />
      {onUpload && (
        <CorVaneButton icon={<UploadOneLOutlinedIcon size={16} />} onClick={onUpload}>
          {t('drive.upload')}
        </CorVaneButton>
      )}
      {onCreateFolder && (
        <CorVaneButton icon={<AddToLOutlinedIcon size={16} />} onClick={onCreateFolder}>
          {t('misctext.newFolder')}
        </CorVaneButton>
      )}
      <StorageInfo owner={owner} driveType={driveType} />
    </Bar>
  );
}
