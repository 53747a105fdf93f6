import { Progress } from 'antd';
import { GlobalErrCode } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useEffect, useState } from 'react';
import { type PstMailboxEntry, PstMailboxStatus } from '#common/bridge/pstMailbox.ts';
import type { PstMailboxManagement } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsHint, SettingsStatusText, type StatusType } from '../frame/index.ts';

const readableStatuses: Record<string, { key: ParseKeys; type: StatusType }> = {
  [PstMailboxStatus.Indexing]: { key: 'pst.status.indexing', type: 'normal' },
  [PstMailboxStatus.Imported]: { key: 'pst.status.imported', type: 'success' },
  [PstMailboxStatus.IndexFailed]: { key: 'pst.status.indexFailed', type: 'warning' },
};

const failureKeys: Record<string, ParseKeys> = {
  [GlobalErrCode.PARSE_PST_NOT_A_PST_FILE]: 'pst.failure.notPst',
  [GlobalErrCode.PARSE_PST_UNSUPPORTED_FORMAT]: 'pst.failure.unsupported',
  [GlobalErrCode.IO_READ_FILE_ERROR]: 'pst.failure.unreadable',
  [GlobalErrCode.PST_IMPORT_INTERRUPTED]: 'pst.failure.interrupted',
  [GlobalErrCode.PST_CHILD_PROCESS_FAILED]: 'pst.failure.interrupted',
};

function getFailureKey(code: string): ParseKeys {
  // All other failures come from writing the mailbox.
  const fallback = code.startsWith('PARSE_PST_') ? 'pst.failure.damaged' : 'pst.failure.storage';
  return failureKeys[code] ?? fallback;
}

interface MailboxStatusProps {
  mailbox: PstMailboxEntry;
  management: PstMailboxManagement;
}

export function MailboxStatus(props: MailboxStatusProps) {
  const { status, errorCode = '', damagedMailCount: count } = props.mailbox;
  const { t } = useTranslation();
  if (status === PstMailboxStatus.Importing) return <ImportProgress {...props} />;
  const readable = readableStatuses[status];
  if (readable) {
    return (
      <>
        <SettingsStatusText $type={count ? 'warning' : readable.type}>
          {t(readable.key)}
        </SettingsStatusText>
        {count && <SettingsHint>{t('pst.status.damagedMail', { count })}</SettingsHint>}
      </>
    );
  }
  return (
    <>
      <SettingsStatusText $type="error">{t('pst.status.failed')}</SettingsStatusText>
      <SettingsHint title={errorCode}>{t(getFailureKey(errorCode))}</SettingsHint>
    </>
  );
}

function ImportProgress({ mailbox: { id, progress: listed }, management }: MailboxStatusProps) {
  const { t } = useTranslation();
  const [progress, setProgress] = useState(listed);
  useEffect(
    () =>
      management.on('pstMailboxImportProgress', (change) => {
        if (change.accountId === id) setProgress(change.progress);
      }),
    [management, id],
  );
  const label = progress ? t('pst.status.importing', { ...progress }) : t('pst.status.starting');
  const percent = progress ? Math.floor((100 * progress.processed) / progress.total) : 0;
  return (
    <>
      <Progress
        size="small"
        status="normal"
        showInfo={false}
        percent={percent}
        aria-label={label}
      />
      <SettingsHint style={{ fontVariantNumeric: 'tabular-nums' }}>{label}</SettingsHint>
    </>
  );
}
