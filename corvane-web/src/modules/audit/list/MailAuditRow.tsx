import { CorVaneCheckbox, focusRingCss, resetNativeButtonCss } from 'corvane-component';
import type { MailAuditInfo } from 'corvane-core-sdk';
import type { MailAuditStatus } from 'corvane-request-routes';
import type { MouseEvent } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatServiceTime, listSeparator } from '#web/utils/index.ts';

const Verdict = styled.span<{ $isApproval: boolean }>`
  color: ${({ theme, $isApproval }) =>
    $isApproval ? theme.colorTextPassPrimary : theme.colorTextErrorPrimary};
  font-weight: 500;
`;

const TextButton = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  margin-inline-end: 16px;
  color: inherit;
  font: inherit;
  cursor: pointer;

  &:hover > * {
    text-decoration: underline;
  }
`;

const Cell = ({ text = '', title = text }: { text?: string; title?: string }) => (
  <td title={title}>{text}</td>
);

export function MailAuditRow({
  mail,
  status,
  isSelected,
  onToggle,
  onOpen,
  onDecide,
}: {
  mail: MailAuditInfo;
  status: MailAuditStatus;
  isSelected: boolean;
  onToggle: () => void;
  onOpen: () => void;
  onDecide: (decision: 'approve' | 'reject') => void;
}) {
  const { t } = useTranslation();
  const subject = mail.subject || t('misctext.subject.none');
  const isApproved = mail.auditResult === 'approved';

  const operations = (['approve', 'reject'] as const).map((decision) => (
    <TextButton
      key={decision}
      onClick={(event: MouseEvent) => {
        event.preventDefault();
        event.stopPropagation();
        onDecide(decision);
      }}
    >
      <Verdict $isApproval={decision === 'approve'}>
        {t(`mail.audit.operation.${decision}`)}
      </Verdict>
    </TextButton>
  ));
  const result = mail.auditResult && (
    <Verdict $isApproval={isApproved}>
      {t(isApproved ? 'mail.audit.result.agreed' : 'mail.audit.result.rejected')}
    </Verdict>
  );

  return (
    <tr data-selected={isSelected} onClick={onOpen}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps clicks from the row. */}
      <td onClick={(event) => event.stopPropagation()}>
        <CorVaneCheckbox aria-label={subject} checked={isSelected} onChange={onToggle} />
      </td>
      <td title={subject} className="subject">
        {/* Its click reaches the row; it is here for the keyboard. */}
        <TextButton>{subject}</TextButton>
      </td>
      <Cell text={mail.senderDisplayName} />
      <Cell text={mail.recipientDisplayNames.join(listSeparator())} />
      <Cell text={mail.auditType} />
      <Cell text={mail.sendDisplayTime} title={formatServiceTime(mail.sendFullDisplayTime)} />
      {status === 'resolved' && (
        <>
          <Cell text={mail.isAuditorSystem ? t('mail.audit.auditor.system') : mail.auditor} />
          <Cell text={formatServiceTime(mail.auditDisplayTime)} />
        </>
      )}
      <td>{status === 'pending' ? operations : result}</td>
    </tr>
  );
}
