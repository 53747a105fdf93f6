import { CorVaneButton } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { ErrorMessage } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  renderCells,
  renderHeaderCells,
  SettingsEmpty,
  SettingsFieldError,
  SettingsInline,
  SettingsLoadError,
  type SettingsTableColumn,
  SettingsVirtualTable,
} from '../../frame/index.ts';

export type LogColumnName =
  | 'time'
  | 'ip'
  | 'location'
  | 'client'
  | 'correspondent'
  | 'from'
  | 'to'
  | 'subject'
  | 'folder'
  | 'type'
  | 'content'
  | 'result';

/** A column without a width takes the remaining space. */
export type LogColumn<Row> = [
  name: LogColumnName,
  width: number | string | undefined,
  render: (row: Row) => ReactNode,
];

const Outcome = styled.span<{ $isSuccess: boolean }>`
  color: ${({ theme, $isSuccess }) => ($isSuccess ? theme.colorTextSuccess : theme.colorTextError)};
`;

export function LogResult({ isSuccess, detail }: { isSuccess: boolean; detail?: string }) {
  const { t } = useTranslation();
  const text = t(isSuccess ? 'misctext.success' : 'misctext.fail');
  return (
    <Outcome $isSuccess={isSuccess} title={detail || text}>
      {text}
    </Outcome>
  );
}

interface LogTableProps<Row> {
  log: { entries: readonly Row[]; isLoading: boolean; error?: BasicError; loadMore: () => void };
  columns: LogColumn<Row>[];
}

/** Loads more rows when it is scrolled to its end; after a failure, `loadMore` retries. */
export function LogTable<Row>({
  log: { entries, isLoading, error, loadMore },
  columns,
}: LogTableProps<Row>) {
  const { t } = useTranslation();
  const hasFailed = error && !isLoading;
  if (hasFailed && entries.length === 0)
    return <SettingsLoadError error={error} reload={loadMore} />;

  const cells: SettingsTableColumn<Row>[] = [
    {
      key: 'number',
      title: t('setting.log.column.number'),
      width: 56,
      isWideOnly: true,
      render: (_, index) => index + 1,
    },
    ...columns.map(([key, width, render]) => ({
      key,
      width,
      render,
      ellipsis: true,
      title: t(`setting.log.column.${key}`),
    })),
  ];
  return (
    <>
      <SettingsVirtualTable
        data={entries}
        columnCount={cells.length}
        loading={isLoading}
        emptyContent={<SettingsEmpty title={t('setting.log.empty')} />}
        fixedHeaderContent={() => <tr>{renderHeaderCells(cells)}</tr>}
        itemContent={(index, row) => renderCells(cells, row, index)}
        endReached={() => error || loadMore()}
      />
      {hasFailed && (
        <SettingsInline style={{ marginTop: 8 }}>
          <SettingsFieldError>
            <ErrorMessage
              code={error.code}
              traceId={error.traceId}
              message={error.message || t('misctext.list.loadFailed')}
              t={t}
            />
          </SettingsFieldError>
          <CorVaneButton onClick={loadMore}>{t('misctext.retry')}</CorVaneButton>
        </SettingsInline>
      )}
    </>
  );
}
