/*
 * Shows how much of a drive's storage is used, as a line of text above a progress bar. The hook
 * reads the storage info for one owner and storage type from the SDK. The component turns its byte
 * counts into a percentage, which together with the drive type picks the bar's colour.
 */
import { getStorageTypeByNetDriveType, NetDriveType } from 'corvane-core-sdk';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { useCallback } from 'react';
import { type DefaultTheme, styled, useTheme } from 'styled-components';
import { ProgressBar } from '#web/components/index.ts';
import { useCoreSDK, useModel } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Usage = styled.div`
  display: grid;
  flex: none;
  gap: 4px;
  min-width: 152px;
  margin-left: 12px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 16px;
  white-space: nowrap;

  > span {
    height: 16px;
  }
`;

export function useNetDriveStorageInfo(
  owner: string,
  storageType = getStorageTypeByNetDriveType(NetDriveType.NetDisk),
) {
  const { driveSDK } = useCoreSDK();
  // useCallback keeps the same function until the SDK, owner or storage type changes. An inline
  // one would reach useModel as a new function on every render.
  const { value } = useModel(
    useCallback(
      () => driveSDK.getNetDriveStorageInfoRM(owner, storageType),
      [driveSDK, owner, storageType],
    ),
  );
  return { value };
}

/**
 * Only the transfer station changes colour as it fills: 79 percent gives the success colour, 80 up
 * to and including 90 the warning colour, and more than 90 the error colour.
 */
export function getProgressStrokeColor(
  percent: number,
  driveType: NetDriveType,
  theme: Pick<DefaultTheme, 'colorProgressStroke' | 'colorError' | 'colorWarning' | 'colorSuccess'>,
): string {
  if (driveType !== NetDriveType.FileTransferStation) return theme.colorProgressStroke;
  if (percent > 90) return theme.colorError;
  return percent >= 80 ? theme.colorWarning : theme.colorSuccess;
}

export function StorageInfo(props: { owner: string; driveType?: NetDriveType }) {
  const { owner, driveType = NetDriveType.NetDisk } = props;
  const { t } = useTranslation();
  const theme = useTheme();
  const { value } = useNetDriveStorageInfo(owner, getStorageTypeByNetDriveType(driveType));
  const { usedByte = 0, capacityByte = 0 } = value?.storageInfo ?? {};
  // A missing or zero capacity counts as 0 percent, which avoids a division by zero. 45 bytes used
  // of 50 give 90.
  const percent = capacityByte > 0 ? (usedByte * 100) / capacityByte : 0;
  // With neither storage info nor an error there is no text yet; the span's fixed height keeps the
  // bar from moving when it arrives.
  const text = value?.storageInfo
    ? t('drive.storage.used', {
        used: convertFileSizeToDisplayString(usedByte),
        capacity: convertFileSizeToDisplayString(capacityByte),
      })
    : value?.error && t('drive.storage.failed');
  return (
    <Usage>
      <span>{text}</span>
      <ProgressBar
        label={t('drive.storage')}
        percent={percent}
        color={getProgressStrokeColor(percent, driveType, theme)}
      />
    </Usage>
  );
}
