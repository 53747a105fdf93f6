/*
 * Shows the state of a file import as a bar above the file list. While files are being imported it
 * shows a spinner with progress; afterwards it is a coloured banner for full success or for an
 * incomplete result. The counts come from the parent, and nothing is stored here.
 */
import { Spin } from 'antd';
import { InfoIcon } from 'corvane-component';
import { styled, useTheme } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../shared/LinkButton.ts';

const Bar = styled.div.attrs({ role: 'status' })`
  display: flex;
  align-items: center;
  gap: 8px;
  box-sizing: border-box;
  min-height: 40px;
  margin-bottom: 8px;
  padding: 8px 12px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorOverlayHover};
`;

/**
 * The retry link appears only when onRetry is given, so the success banner has none.
 */
function InfoBanner({
  message,
  onRetry,
  customStyle: { backgroundColor, textAndIconColor },
}: {
  message: string;
  onRetry?: () => void;
  customStyle: { backgroundColor: string; textAndIconColor: string };
}) {
  const { t } = useTranslation();
  return (
    <Bar style={{ backgroundColor, color: textAndIconColor }}>
      <InfoIcon size={24} />
      <span style={{ flex: 1 }}>{message}</span>
      {onRetry && <LinkButton onClick={onRetry}>{t('misctext.retry')}</LinkButton>}
    </Bar>
  );
}

export interface EmlFileImportStatusProps {
  importStatus: 'importing' | 'finished';
  totalCount: number;
  successCount: number;
  failedCount: number;
  cancelCount: number;
  onRetryFailed: () => void;
}

export function EmlFileImportStatus(props: EmlFileImportStatusProps) {
  const { totalCount: total, successCount, failedCount, cancelCount, onRetryFailed } = props;
  const { t } = useTranslation();
  const theme = useTheme();

  if (props.importStatus === 'importing') {
    // Canceled files don't count as processed: with 10 files, 3 imported and 1 failed, the
    // progress is 4 of 10.
    return (
      <Bar>
        <Spin size="small" />
        {t('mail.import.eml.importing.progress', { total, processed: successCount + failedCount })}
      </Bar>
    );
  }
  // Past this point at least one file has failed or was canceled, so a retry is offered.
  if (successCount === total) {
    return (
      <InfoBanner
        message={t('mail.import.eml.all.success', { successCount, count: successCount })}
        customStyle={{ backgroundColor: theme.colorNormal3, textAndIconColor: theme.colorNormal }}
      />
    );
  }
  // Used only if nothing was canceled. With 5 files and 2 failures the banner reads as finished
  // plus this summary; a single canceled file replaces both with the canceled message, whatever
  // failed.
  const failures = t('mail.import.eml.summary', { failedCount, count: failedCount });
  return (
    <InfoBanner
      message={
        cancelCount > 0 ? t('mail.import.eml.canceled') : t('mail.import.eml.finish') + failures
      }
      customStyle={{ backgroundColor: theme.colorOrange3, textAndIconColor: theme.colorOrange1 }}
      onRetry={onRetryFailed}
    />
  );
}
