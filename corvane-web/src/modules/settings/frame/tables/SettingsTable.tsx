import { CorVaneCheckbox } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { ComponentProps, Key, ReactNode } from 'react';
import { RetryNotice } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsLoadError } from '../states.tsx';
import { FittingTableFrame, TableStatus } from './tableStyles.ts';
import { useFocusAfterDeletion } from './useFocusAfterDeletion.ts';

export interface SettingsTableColumn<Row> {
  key: string;
  title: string;
  render: (record: Row, index: number) => ReactNode;
  align?: 'left' | 'center' | 'right';
  width?: number | string;
  /** Truncates to one line; a string or number gets a tooltip. */
  ellipsis?: boolean;
  /** A narrow table leaves it out. */
  isWideOnly?: boolean;
  hasActions?: boolean;
}

export interface SettingsRowSelection<Row, RowKey> {
  selectedRowKeys: readonly RowKey[];
  onChange: (keys: RowKey[], records: Row[]) => void;
  getCheckboxLabel: (record: Row) => string;
}

export interface SettingsTableProps<Row, RowKey> {
  rowKey: (record: Row) => RowKey;
  dataSource: readonly Row[];
  columns: readonly SettingsTableColumn<Row>[];
  onRow?: (record: Row) => ComponentProps<'tr'>;
  loading?: boolean;
  /** Why the rows could not be loaded; those from before stay. */
  error?: BasicError;
  reload?: () => unknown;
  rowSelection?: SettingsRowSelection<Row, RowKey>;
  emptyContent?: ReactNode;
  'aria-label'?: string;
}

export function renderHeaderCells<Row>(columns: readonly SettingsTableColumn<Row>[]) {
  return columns.map(({ key, title, width, align, isWideOnly }) => (
    <th key={key} scope="col" data-wide-only={isWideOnly} style={{ width, textAlign: align }}>
      {title}
    </th>
  ));
}

export function renderCells<Row>(
  columns: readonly SettingsTableColumn<Row>[],
  record: Row,
  index: number,
) {
  const nameColumn = columns.findIndex(({ isWideOnly }) => !isWideOnly);
  return columns.map((column, position) => {
    const { key, render, align, ellipsis, isWideOnly, hasActions } = column;
    const isName = position === nameColumn;
    const content = render(record, index);
    const isPlain = typeof content === 'string' || typeof content === 'number';
    const title = ellipsis && isPlain ? String(content) : undefined;
    return (
      <td
        key={key}
        // Screen readers then say whose "Edit" or "Delete" has the focus.
        role={isName ? 'rowheader' : undefined}
        data-title={isName || hasActions ? undefined : column.title}
        data-actions={hasActions}
        data-ellipsis={ellipsis}
        data-wide-only={isWideOnly}
        title={title}
        style={{ textAlign: align }}
      >
        {content}
      </td>
    );
  });
}

export function SettingsTable<Row, RowKey extends Key>({
  rowKey,
  dataSource,
  columns,
  onRow,
  loading = false,
  error,
  reload,
  rowSelection,
  emptyContent,
  'aria-label': label,
}: SettingsTableProps<Row, RowKey>) {
  const { t } = useTranslation();
  const selectedKeys = new Set(rowSelection?.selectedRowKeys);
  const selectedCount = dataSource.filter((record) => selectedKeys.has(rowKey(record))).length;
  const isEmpty = dataSource.length === 0;
  const focusProps = useFocusAfterDeletion();

  function select(keys: RowKey[]) {
    const wanted = new Set(keys);
    rowSelection?.onChange(
      keys,
      dataSource.filter((record) => wanted.has(rowKey(record))),
    );
  }

  function renderRow(record: Row, index: number) {
    const key = rowKey(record);
    const isSelected = selectedKeys.has(key);
    const toggle = () =>
      select(
        isSelected ? [...selectedKeys].filter((other) => other !== key) : [...selectedKeys, key],
      );
    return (
      <tr key={key} {...onRow?.(record)} data-row-kind="data" data-selected={isSelected}>
        {rowSelection && (
          <td data-selection-cell>
            <CorVaneCheckbox
              aria-label={rowSelection.getCheckboxLabel(record)}
              checked={isSelected}
              disabled={loading}
              onChange={toggle}
            />
          </td>
        )}
        {renderCells(columns, record, index)}
      </tr>
    );
  }

  if (error && isEmpty) return <SettingsLoadError error={error} reload={reload} />;
  return (
    <FittingTableFrame aria-busy={loading}>
      {error && reload && <RetryNotice onRetry={reload} inset={8} />}
      <table aria-label={label}>
        <thead>
          <tr>
            {rowSelection && (
              <th scope="col" data-selection-cell>
                <CorVaneCheckbox
                  aria-label={t('setting.table.selectAll')}
                  checked={!isEmpty && selectedCount === dataSource.length}
                  indeterminate={selectedCount > 0 && selectedCount < dataSource.length}
                  disabled={loading || isEmpty}
                  onChange={({ target }) => select(target.checked ? dataSource.map(rowKey) : [])}
                />
              </th>
            )}
            {renderHeaderCells(columns)}
          </tr>
        </thead>
        <tbody {...focusProps}>{dataSource.map(renderRow)}</tbody>
      </table>
      {isEmpty && loading && <TableStatus role="status">{t('misctext.loading')}</TableStatus>}
      {isEmpty &&
        !loading &&
        (emptyContent ?? <TableStatus>{t('setting.table.empty')}</TableStatus>)}
    </FittingTableFrame>
  );
}
