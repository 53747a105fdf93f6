import { CloseOutlinedIcon, IconButton, RefreshIcon, textEllipsisCss } from 'corvane-component';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { styled } from 'styled-components';
import { ProgressBar } from '#web/components/index.ts';
import { useUploadSpeedText } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DriveFileIcon } from '../DriveFileIcon.tsx';
import type { UploadStatus } from './uploadStatus.ts';

const Row = styled.li`
  display: grid;
  grid-template-columns: 24px minmax(0, 1fr) auto;
  align-items: center;
  gap: 12px;
  height: 52px;
`;

const Name = styled.div`
  ${textEllipsisCss}
`;

const Details = styled.div`
  display: flex;
  align-items: center;
  gap: 12px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-variant-numeric: tabular-nums;
  white-space: nowrap;

  > [role='progressbar'] {
    width: 200px;
  }
`;

const Failure = styled.span`
  display: flex;
  gap: 12px;
  min-width: 0;
  color: ${({ theme }) => theme.colorTextError};

  > span {
    ${textEllipsisCss}
  }

  /* The code is for the support, and gets the room that the reason leaves. */
  > span + span {
    flex: 1 1 0;
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

const Actions = styled.div`
  display: flex;
  gap: 4px;
`;

interface UploadFileItemProps {
  fileName: string;
  fileSize: number;
  uploadStatus: UploadStatus;
  onRetry: () => void;
  onRemove: () => void;
}

export function UploadFileItem({
  fileName,
  fileSize,
  uploadStatus,
  onRetry,
  onRemove,
}: UploadFileItemProps) {
  const { t } = useTranslation();
  const getSpeedText = useUploadSpeedText();
  const { status } = uploadStatus;
  const reason =
    status === 'error' && uploadStatus.reasonKey ? t(uploadStatus.reasonKey) : undefined;
  const isOver = status === 'success' || status === 'error';
  return (
    <Row>
      <DriveFileIcon fileName={fileName} />
      <div>
        <Name title={fileName}>{fileName}</Name>
        <Details>
          <span>{convertFileSizeToDisplayString(fileSize)}</span>
          {status === 'success' && <span>{t('drive.upload.done')}</span>}
          {status === 'waiting' && <span>{t('misctext.upload.waiting')}</span>}
          {status === 'error' && (
            <Failure role="alert">
              {reason && <span title={reason}>{reason}</span>}
              <span title={uploadStatus.errorMessage}>{uploadStatus.errorMessage}</span>
            </Failure>
          )}
          {status === 'progress' && (
            <>
              <ProgressBar label={fileName} percent={uploadStatus.percent * 100} />
              <span>{getSpeedText(uploadStatus)}</span>
            </>
          )}
        </Details>
      </div>
      <Actions>
        {status === 'error' && (
          <IconButton
            title={t('drive.upload.retry', { fileName })}
            icon={<RefreshIcon size={14} />}
            onClick={onRetry}
          />
        )}
        <IconButton
          title={t(isOver ? 'drive.upload.clear' : 'drive.upload.cancel', { fileName })}
          icon={<CloseOutlinedIcon size={14} />}
          onClick={onRemove}
        />
      </Actions>
    </Row>
  );
}
