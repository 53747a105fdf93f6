import { Fragment, type ReactNode } from 'react';
import { styled } from 'styled-components';

export interface HeaderGridItem {
  key: string;
  label: ReactNode;
  value: ReactNode;
}

const rowMinHeight = 24;

const Grid = styled.div`
  display: grid;
  grid-template-columns: max-content minmax(0, 1fr) max-content;
  font-size: 13px;
  line-height: ${rowMinHeight}px;
`;

const Label = styled.div`
  grid-column: 1;
  margin-right: 4px;
  color: ${({ theme }) => theme.colorTextSecondary};
  white-space: nowrap;
`;

const Value = styled.div`
  display: flex;
  align-items: center;
  gap: 4px;
  min-width: 0;
  min-height: ${rowMinHeight}px;
  overflow: clip;
  overflow-clip-margin: 4px;
  overflow-wrap: anywhere;
`;

const Corner = styled.div`
  grid-area: 1 / 3;
  padding-left: 12px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  white-space: nowrap;
`;

interface HeaderGridProps {
  items: readonly HeaderGridItem[];
  isExpanded: boolean;
  isEncrypted: boolean;
  /** The first row while collapsed; it holds the toggle itself. */
  summary: ReactNode;
  toggle: ReactNode;
  /** The right end of the first row. */
  corner: ReactNode;
}

export function HeaderGrid({
  items,
  isExpanded,
  isEncrypted,
  summary,
  toggle,
  corner,
}: HeaderGridProps) {
  const toggleKey = isExpanded && (isEncrypted ? 'smime-encrypted' : 'subject');
  return (
    <Grid>
      {!isExpanded && <Value style={{ gridArea: '1 / 1 / 2 / 3' }}>{summary}</Value>}
      <Corner>{corner}</Corner>
      {items.map(({ key, label, value }, index) => {
        const gridRow = index + (isExpanded ? 1 : 2);
        return (
          <Fragment key={key}>
            <Label style={{ gridRow }}>{label}</Label>
            <Value style={{ gridRow, gridColumn: gridRow === 1 ? '2' : '2 / 4' }}>
              {value}
              {key === toggleKey && toggle}
            </Value>
          </Fragment>
        );
      })}
    </Grid>
  );
}
