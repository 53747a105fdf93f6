import { textEllipsisCss } from 'corvane-component';
import type { ReactNode } from 'react';
import { TableVirtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';

const headerHeight = 36;
const maxShownRows = 8;

const Frame = styled.div<{ $rowHeight: number; $width: number }>`
  overflow: hidden;
  border: 1px solid ${({ theme }) => theme.colorBorderFourth};
  border-radius: ${({ theme }) => theme.radiusSecondary};

  table {
    width: max(100%, ${({ $width }) => $width}px);
    table-layout: fixed;
  }

  th,
  td[title] {
    ${textEllipsisCss}
    box-sizing: border-box;
    height: ${({ $rowHeight }) => $rowHeight}px;
    padding: 0 12px;
    box-shadow: inset 0 -1px ${({ theme }) => theme.colorBorderFifth};
    font-size: 13px;
    text-align: start;
  }

  th {
    height: ${headerHeight}px;
    background: ${({ theme }) => theme.colorBackgroundSecondary};
    color: ${({ theme }) => theme.colorTextSecondary};
    font-weight: 500;
  }
`;

export interface MergeColumn {
  title: ReactNode;
  width: number;
  getText: (row: number) => string | undefined;
  /** Decorates a cell's text. */
  render?: (text: string, row: number) => ReactNode;
}

/** A table that renders only the rows in view. */
export function MergeTable({
  label,
  columns,
  rowCount,
  rowHeight = 36,
}: {
  label: string;
  columns: readonly MergeColumn[];
  rowCount: number;
  rowHeight?: number;
}) {
  const scrollbarHeight = 16;
  const height = headerHeight + Math.min(rowCount, maxShownRows) * rowHeight + scrollbarHeight;
  const width = columns.reduce((sum, column) => sum + column.width, 0);
  return (
    <Frame $rowHeight={rowHeight} $width={width}>
      <TableVirtuoso
        role="group"
        aria-label={label}
        // Keeps each scroll step from laying out the page behind the dialog.
        style={{ height, contain: 'strict' }}
        totalCount={rowCount}
        fixedItemHeight={rowHeight}
        increaseViewportBy={rowHeight * 2}
        fixedHeaderContent={() => (
          <tr>
            {[...columns.entries()].map(([position, { title, width }]) => (
              <th key={position} style={{ width }}>
                {title}
              </th>
            ))}
          </tr>
        )}
        itemContent={(row) =>
          [...columns.entries()].map(([position, { getText, render }]) => {
            const text = getText(row) ?? '';
            return (
              <td key={position} title={text}>
                {render?.(text, row) ?? text}
              </td>
            );
          })
        }
      />
    </Frame>
  );
}
