import { CheckLOutlinedIcon, CloseLOutlinedIcon } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { type MergeColumn, MergeTable } from '../dialogs/MergeTable.tsx';
import { attachmentMatchStatusI18nKey, getMatchStatus, type MatchRow } from './matching.ts';

const Status = styled.span<{ $isMatched: boolean }>`
  display: flex;
  align-items: center;
  gap: 6px;
  color: ${({ theme, $isMatched }) =>
    $isMatched ? theme.colorTextPassPrimary : theme.colorTextErrorPrimary};
`;

export function MailMergeAttachmentMatchResult({ rows }: { rows: readonly MatchRow[] }) {
  const { t } = useTranslation();
  const statusOf = (index: number) => (rows[index] ? getMatchStatus(rows[index]) : 'none');
  const columns: MergeColumn[] = [
    {
      title: t('mail.merge.match.recipient'),
      width: 220,
      getText: (index) => rows[index]?.recipientName || rows[index]?.rcpt,
    },
    {
      title: t('mail.merge.match.status'),
      width: 130,
      getText: (index) => t(attachmentMatchStatusI18nKey[statusOf(index)]),
      render(text, index) {
        const isMatched = statusOf(index) !== 'unmatched';
        const Icon = isMatched ? CheckLOutlinedIcon : CloseLOutlinedIcon;
        return (
          <Status $isMatched={isMatched}>
            <Icon size={16} />
            {text}
          </Status>
        );
      },
    },
    {
      title: t('mail.merge.match.found'),
      width: 170,
      getText: (index) =>
        rows[index]?.matchedAttachments?.map(({ name }) => name).join(listSeparator()),
    },
    {
      title: t('mail.merge.match.missing'),
      width: 170,
      getText: (index) =>
        rows[index]?.errorMessage ?? rows[index]?.unmatchedAttachmentNames?.join(listSeparator()),
    },
  ];
  return <MergeTable label={t('mail.merge.step.match')} columns={columns} rowCount={rows.length} />;
}
