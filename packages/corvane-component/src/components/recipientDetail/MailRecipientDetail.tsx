import type { Person } from 'corvane-spec';
import { useId } from 'react';
import { styled } from 'styled-components';
import {
  CopyableRecipientsList,
  type CopyableRecipientsListProps,
  copyMarkedRecipients,
} from './CopyableRecipientsList.tsx';

export interface MailRecipientDetailProps
  extends Pick<CopyableRecipientsListProps, 'mailBoxLabelRender'> {
  to?: readonly Person[];
  cc?: readonly Person[];
  bcc?: readonly Person[];
  /** Whether the mail was sent to each recipient separately. */
  isSeparatedSend?: boolean;
  toLabel: string;
  /** Stands in place of `toLabel` when the mail was sent separately. */
  sepToLabel: string;
  ccLabel: string;
  bccLabel: string;
}

const Rows = styled.div`
  display: grid;
  grid-template-columns: max-content minmax(0, 1fr);
  gap: 4px 8px;
`;

const Row = styled.div`
  display: contents;
`;

const RowLabel = styled.span`
  color: ${({ theme }) => theme.colorTextSecondary};
  line-height: 24px;
`;

/** All recipients of a received mail, a row for each kind. */
export function MailRecipientDetail({
  to = [],
  cc = [],
  bcc = [],
  isSeparatedSend,
  toLabel,
  sepToLabel,
  ccLabel,
  bccLabel,
  mailBoxLabelRender,
}: MailRecipientDetailProps) {
  const id = useId();
  const rows = [
    { label: isSeparatedSend ? sepToLabel : toLabel, recipients: to },
    { label: ccLabel, recipients: cc },
    { label: bccLabel, recipients: bcc },
  ].filter(({ recipients }) => recipients.length > 0);

  return (
    // For marks that reach from one row into another.
    <Rows onCopy={copyMarkedRecipients}>
      {rows.map(({ label, recipients }, index) => (
        <Row key={label} role="group" aria-labelledby={`${id}-${index}`}>
          <RowLabel id={`${id}-${index}`}>{label}</RowLabel>
          <CopyableRecipientsList recipients={recipients} mailBoxLabelRender={mailBoxLabelRender} />
        </Row>
      ))}
    </Rows>
  );
}
