import { textEllipsisCss } from 'corvane-component';
import type { ReactNode } from 'react';
import { TableVirtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';

const Frame = styled.div`
  container-type: inline-size;
  position: relative;
  flex: 1;
  min-height: 200px;

  table {
    width: 100%;
    border-spacing: 0;
    table-layout: fixed;
  }

  th,
  td {
    ${textEllipsisCss}
    height: 40px;
    padding: 4px 8px;
    border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
    text-align: start;
  }

  th {
    background: ${({ theme }) => theme.colorBackgroundContainer};
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }

  label,
  button {
    vertical-align: middle;
  }

  [data-narrow-only] {
    display: none;
  }

  @container (max-width: 480px) {
    [data-wide-only='true'] {
      display: none;
    }

    [data-narrow-only] {
      display: revert;
    }
  }
`;

export interface TableColumn<Row> {
  key: string;
  title: ReactNode;
  width?: number | string;
  /** A narrow table leaves it out. Another column shows its content in a `data-narrow-only` element. */
  isWideOnly?: boolean;
  render: (row: Row) => ReactNode;
}

/** A virtualised table that fills the rest of a detail pane. */
export function PeopleTable<Row>({
  rows,
  columns,
  onEndReached,
}: {
  rows: readonly Row[];
  columns: readonly TableColumn<Row>[];
  onEndReached?: (index: number) => void;
}) {
  const renderCell = (row: Row, { key, render, isWideOnly }: TableColumn<Row>) => {
    const content = render(row);
    return (
      <td
        key={key}
        data-wide-only={isWideOnly}
        title={typeof content === 'string' ? content : undefined}
      >
        {content}
      </td>
    );
  };
  return (
    <Frame>
      <TableVirtuoso
        style={{ position: 'absolute', inset: 0 }}
        data={rows}
        endReached={onEndReached}
        itemContent={(_, row) => columns.map((column) => renderCell(row, column))}
        fixedHeaderContent={() => (
          <tr>
            {columns.map(({ key, title, width, isWideOnly }) => (
              <th key={key} scope="col" data-wide-only={isWideOnly} style={{ width }}>
                {title}
              </th>
            ))}
          </tr>
        )}
      />
    </Frame>
  );
}
