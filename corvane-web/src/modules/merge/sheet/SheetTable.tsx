/*
 * Renders the columns of a sheet as a table with a leading row number. `rows` holds the sheet
 * indices of the rows to show, and each cell goes through it from its position on screen to its
 * place in the data.
 */
import type { MailMergeSheet } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type MergeColumn, MergeTable } from '../dialogs/MergeTable.tsx';
import { WarningTip } from '../dialogs/WarningTip.tsx';

const BadValue = styled.span`
  color: ${({ theme }) => theme.colorTextErrorPrimary};
  font-weight: 500;
`;

/** The sheet as the service read it. If it objects to some values, only their rows are shown. */
export function SheetTable({ columns = [] }: Pick<MailMergeSheet, 'columns'>) {
  const { t } = useTranslation();
  // One set per column, in the same order; a column without error values gets an empty set.
  const badValues = columns.map(({ errorValues }) => new Set(errorValues));
  const allRows = [...(columns[0]?.data?.keys() ?? [])];
  const hasBadValues = badValues.some(({ size }) => size > 0);
  // A missing cell counts as empty text, so it can match an objection to an empty value. If no row
  // matches, all rows are shown.
  const badRows = (hasBadValues ? allRows : []).filter((row) =>
    columns.some(({ data }, index) => badValues[index]?.has(data?.[row] ?? '')),
  );
  const rows = badRows.length > 0 ? badRows : allRows;
  if (rows.length === 0) return null;

  const dataColumns = columns.map(
    ({ name, data = [], errorMessages = [] }, index): MergeColumn => ({
      title: (
        <>
          {name} {errorMessages.length > 0 && <WarningTip messages={errorMessages} />}
        </>
      ),
      width: data[0]?.includes('@') ? 260 : 150,
      getText: (position) => data[rows[position] ?? 0],
      render: (text) =>
        badValues[index]?.has(text) ? (
          <BadValue>{text || t('mail.merge.sheet.emptyCell')}</BadValue>
        ) : undefined,
    }),
  );
  const number: MergeColumn = {
    title: t('mail.merge.sheet.number'),
    width: 68,
    // Numbers follow the sheet, not the screen: if only index 4 is shown, it reads 5.
    getText: (position) => String((rows[position] ?? 0) + 1),
  };
  return (
    <MergeTable
      label={t('mail.merge.sheet.rows')}
      columns={[number, ...dataColumns]}
      rowCount={rows.length}
    />
  );
}
