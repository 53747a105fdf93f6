import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { SettingsTableColumn } from './SettingsTable.tsx';
import { SettingsRowActions } from './tableStyles.ts';

/** A table's last column, which holds each row's link-style buttons. */
export function actionsColumn<Row>(
  t: TFunction,
  width: number,
  renderButtons: (record: Row) => ReactNode,
): SettingsTableColumn<Row> {
  return {
    key: 'actions',
    title: t('setting.table.actions'),
    width,
    align: 'right',
    hasActions: true,
    render: (record) => <SettingsRowActions>{renderButtons(record)}</SettingsRowActions>,
  };
}
