import { useReactiveValue } from 'corvane-component';
import { styled } from 'styled-components';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PlainButton } from '../picker/pickerStyles.ts';
import { isUnfinished } from './uploadStatus.ts';

const Summary = styled(PlainButton)<{ $hasFailed: boolean }>`
  flex: none;
  margin: 8px;
  padding: 8px 12px;
  color: ${({ theme, $hasFailed }) => ($hasFailed ? theme.colorTextError : theme.colorTextSecondary)};
`;

/** Keeps running and failed uploads in sight while their dialog is closed. */
export function UploadSummary({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation();
  const { uploadTaskList } = useReactiveValue(useCoreSDK().driveSDK.driveUploader).value;
  const running = uploadTaskList.filter(isUnfinished).length;
  const failed = uploadTaskList.filter(({ status }) => status === 'FAILED').length;
  if (running + failed === 0) return null;
  return (
    <Summary type="button" $hasFailed={running === 0} onClick={onClick}>
      {running > 0
        ? t('drive.upload.running', { count: running })
        : t('drive.upload.failures', { count: failed })}
    </Summary>
  );
}
