import { CompleteIcon, ErrorLOutlinedIcon, SpinLoadingOutlinedIcon } from 'corvane-component';
import { keyframes, styled, useTheme } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { RecipientCell, RecipientTable } from '../RecipientTable.tsx';
import type { RecallRows } from './recallRules.ts';

const Status = styled.span`
  display: flex;
  align-items: center;
  gap: 6px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Failure = styled(Status)`
  color: ${({ theme }) => theme.colorTextImportantPrimary};
`;

const spin = keyframes`
  to {
    rotate: 1turn;
  }
`;

const Spinner = styled.span`
  display: flex;
  animation: ${spin} 1s linear infinite;
`;

export const SuccessStatusCell = ({ text }: { text: string }) => (
  <Status>
    <CompleteIcon size={16} style={{ color: useTheme().colorSuccess }} />
    {text}
  </Status>
);

export const RunningStatusCell = ({ text }: { text: string }) => (
  <Status>
    <Spinner>
      <SpinLoadingOutlinedIcon size={16} />
    </Spinner>
    {text}
  </Status>
);

export const FailStatusCell = ({ text }: { text: string }) => (
  <Failure>
    <ErrorLOutlinedIcon size={16} />
    {text}
  </Failure>
);

function RecallResultList({ failedRows, runningRows, successRows }: RecallRows) {
  const { t } = useTranslation();
  const running = <RunningStatusCell text={t('recall.mail.status.running')} />;
  const recalled = <SuccessStatusCell text={t('recall.mail.status.success')} />;
  const rows = [
    ...failedRows.map((row) => ({ row, status: <FailStatusCell text={row.reasonText} /> })),
    ...runningRows.map((row) => ({ row, status: running })),
    ...successRows.map((row) => ({ row, status: recalled })),
  ];
  return (
    <RecipientTable>
      <thead>
        <tr>
          <th>{t('mailsession.status.detail.recipient')}</th>
          <th>{t('mailsession.status.detail.status')}</th>
        </tr>
      </thead>
      <tbody>
        {rows.map(({ row, status }) => (
          <tr key={row.email}>
            <RecipientCell {...row} />
            <td>{status}</td>
          </tr>
        ))}
      </tbody>
    </RecipientTable>
  );
}

export function RecallDetailModal({
  open,
  onClose,
  ...rows
}: RecallRows & { open: boolean; onClose: () => void }) {
  const { t } = useTranslation();
  return (
    <CorVaneModal
      open={open}
      size={872}
      hideFooter
      titleOption={{ title: t('recall.mail.detail.title'), closable: true }}
      contentStyle={{ paddingBottom: 24 }}
      onCancel={onClose}
    >
      <RecallResultList {...rows} />
    </CorVaneModal>
  );
}
