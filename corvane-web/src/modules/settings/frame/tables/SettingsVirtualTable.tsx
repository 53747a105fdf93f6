import type { ReactNode } from 'react';
import { type TableComponents, TableVirtuoso, type TableVirtuosoProps } from 'react-virtuoso';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { TableFrame, TableHeaderHeight, TableStatus } from './tableStyles.ts';

type TableContext = { columnCount: number; emptyContent?: ReactNode };

const Frame = styled(TableFrame)`
  flex: 1;
  min-height: 160px;
`;

const Overlay = styled(TableStatus)`
  position: absolute;
  inset: ${TableHeaderHeight}px 0 0;
`;

const components = {
  TableFoot: ({ children }) => <tfoot>{children}</tfoot>,
  EmptyPlaceholder: ({ context }) =>
    context.emptyContent && (
      <tbody>
        <tr>
          <td colSpan={context.columnCount}>{context.emptyContent}</td>
        </tr>
      </tbody>
    ),
} satisfies TableComponents<unknown, TableContext>;

export interface SettingsVirtualTableProps<Row>
  extends Omit<TableVirtuosoProps<Row, TableContext>, 'context' | 'components' | 'data'> {
  data: readonly Row[];
  columnCount: number;
  emptyContent?: ReactNode;
  loading?: boolean;
}

/**
 * A long table that fills a page with `contentFlex`. `renderHeaderCells` and `renderCells` turn
 * columns into the cells for `fixedHeaderContent` and `itemContent`.
 */
export function SettingsVirtualTable<Row>({
  data,
  columnCount,
  emptyContent,
  loading = false,
  ...table
}: SettingsVirtualTableProps<Row>) {
  const { t } = useTranslation();
  const renderLoadingRow = () => (
    <tr>
      <td colSpan={columnCount}>
        <TableStatus role="status">{t('misctext.loading')}</TableStatus>
      </td>
    </tr>
  );
  return (
    <Frame aria-busy={loading}>
      <TableVirtuoso<Row, TableContext>
        {...table}
        style={{ position: 'absolute', inset: 0 }}
        data={data}
        context={{ columnCount, emptyContent: loading ? undefined : emptyContent }}
        components={components}
        fixedFooterContent={loading && data.length > 0 ? renderLoadingRow : null}
      />
      {loading && data.length === 0 && <Overlay role="status">{t('misctext.loading')}</Overlay>}
    </Frame>
  );
}
