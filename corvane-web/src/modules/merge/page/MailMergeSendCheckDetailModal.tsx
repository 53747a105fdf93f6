import { twoLinesCss } from 'corvane-component';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MergeTable } from '../dialogs/MergeTable.tsx';

export type FailedRow = { rcpt?: string; errorMessage?: string };

/** A reason seldom fits into one line. */
const TwoLines = styled.div`
  ${twoLinesCss}
`;
const renderText = (text: string) => <TwoLines>{text}</TwoLines>;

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
      hideFooter
      titleOption={{ title, closable: true }}
      onCancel={onClose}
    >
      <p>{t('mail.merge.send.check.detail.hint')}</p>
      <MergeTable
        label={title}
        rowCount={failedRows.length}
        rowHeight={52}
        columns={[
          {
            title: t('mail.merge.recipient.mail.address'),
            width: 210,
            getText: (row) => failedRows[row]?.rcpt,
            render: renderText,
          },
          {
            title: t('mail.merge.send.check.error.reason'),
            width: 200,
            getText: (row) => failedRows[row]?.errorMessage,
            render: renderText,
          },
        ]}
      />
    </CorVaneModal>
  );
}
