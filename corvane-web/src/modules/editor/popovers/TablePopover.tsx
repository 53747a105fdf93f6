import { useState } from 'react';
import { styled } from 'styled-components';
import type { PanelProps } from './optionPopovers.tsx';
import { PopoverShell } from './PopoverShell.tsx';
import { PanelButton, PanelGrid, PanelTitle } from './panelStyles.ts';

const gridSide = 8;
const cells = Array.from({ length: gridSide * gridSide }, (_, index) => ({
  number: index + 1,
  column: (index % gridSide) + 1,
  row: Math.floor(index / gridSide) + 1,
}));
type GridCell = (typeof cells)[number];

const Cell = styled(PanelButton)`
  width: 18px;
  min-height: 18px;
  padding: 0;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: 2px;

  &[data-highlighted='true'] {
    border-color: ${({ theme }) => theme.colorPrimary};
    background: ${({ theme }) => theme.colorPrimary3};
  }
`;

interface TableGridProps {
  promptText: string;
  /** Holds the placeholders "{{cols}}" and "{{rows}}". */
  sizeText: string;
  onInsert: (columns: number, rows: number) => void;
}

function TableGrid({ promptText, sizeText, onInsert }: TableGridProps) {
  const [hovered, setHovered] = useState<GridCell>();
  const describe = ({ column, row }: GridCell) =>
    sizeText.replace('{{cols}}', String(column)).replace('{{rows}}', String(row));
  return (
    <div data-testid="table-grid-container">
      <PanelTitle>{hovered ? describe(hovered) : promptText}</PanelTitle>
      <PanelGrid
        data-columns={gridSide}
        data-testid="table-grid"
        onMouseLeave={() => setHovered(undefined)}
      >
        {cells.map((cell) => (
          <Cell
            key={cell.number}
            aria-label={describe(cell)}
            data-highlighted={Boolean(
              hovered && cell.column <= hovered.column && cell.row <= hovered.row,
            )}
            onMouseEnter={() => setHovered(cell)}
            onFocus={() => setHovered(cell)}
            onClick={() => {
              onInsert(cell.column, cell.row);
              setHovered(undefined);
            }}
          />
        ))}
      </PanelGrid>
    </div>
  );
}

export function TablePopover({
  promptText,
  sizeText,
  onInsert,
  ...shell
}: PanelProps & TableGridProps) {
  const grid = <TableGrid promptText={promptText} sizeText={sizeText} onInsert={onInsert} />;
  return <PopoverShell {...shell} content={grid} />;
}
