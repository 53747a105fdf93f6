import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MergeTable } from '../dialogs/MergeTable.tsx';

export type FailedRow = { rcpt?: string; errorMessage?: string };

export function MailMergeSendCheckDetailModal({
  open,
  failedRows,
  onClose,
}: {
  open: boolean;
  failedRows: readonly FailedRow[];
  onClose: () => void;
}) {
  const { t } = useTranslation();
  const title = t('mail.merge.send.check.detail.title');
  return (
    <CorVaneModal
      size="S"
      open={open}
      destroyOnClose
      hideFooter
      titleOption={{ title, closable: true }}
      onCancel={onClose}
    >
      <p>{t('mail.merge.send.check.detail.hint')}</p>
      <MergeTable
        label={title}
        rowCount={failedRows.length}
        columns={[
          {
            title: t('mail.merge.recipient.mail.address'),
            width: 210,
            getText: (row) => failedRows[row]?.rcpt,
          },
          {
            title: t('mail.merge.send.check.error.reason'),
            width: 200,
            getText: (row) => failedRows[row]?.errorMessage,
          },
        ]}
      />
    </CorVaneModal>
  );
}
