/*
 * Changes the borders of selected cells in the content model so that merged cells and shared edges
 * stay consistent. The grid is first turned into regions, then the sides to change are collected
 * per region, and only then are the patched values written to the positions of each region.
 * Regions serve as map keys by object identity, so one edit has to work with a single result of
 * getCellRegions.
 */
import { formatTableWithContentModel } from 'roosterjs-content-model-api';
import {
  combineBorderValue,
  extractBorderValues,
  getSelectedCells,
  mutateBlock,
  updateTableCellMetadata,
} from 'roosterjs-content-model-dom';
import type {
  Border,
  BorderFormat,
  IEditor,
  ReadonlyContentModelTable,
} from 'roosterjs-content-model-types';

export const borderSides = ['borderTop', 'borderRight', 'borderBottom', 'borderLeft'] as const;
export type BorderSide = (typeof borderSides)[number];

/** The grid positions that one cell covers. */
export interface CellRegion {
  firstRow: number;
  lastRow: number;
  firstColumn: number;
  lastColumn: number;
}

const defaultCellBorder = '1px solid #ABABAB';

/**
 * Both ends of the ranges are included, so a region of one cell yields one position.
 */
function* positionsOf(region: CellRegion) {
  for (let row = region.firstRow; row <= region.lastRow; row++) {
    for (let column = region.firstColumn; column <= region.lastColumn; column++) {
      yield { row, column };
    }
  }
}

/** One region per grid position; all positions of a merged cell share theirs. */
export function getCellRegions({ rows }: ReadonlyContentModelTable): CellRegion[][] {
  const regions: CellRegion[][] = rows.map(() => []);
  rows.forEach(({ cells }, firstRow) => {
    cells.forEach((cell, firstColumn) => {
      // Only the top left position starts a region; the positions it covers are filled in from
      // there.
      if (cell.spanAbove || cell.spanLeft) return;
      const region = { firstRow, lastRow: firstRow, firstColumn, lastColumn: firstColumn };
      // Follows the span marks down the first column, then right along the first row. A cell of
      // two by two at 0, 0 ends at 1, 1, and its four positions get the same object.
      while (rows[region.lastRow + 1]?.cells[firstColumn]?.spanAbove) region.lastRow++;
      while (cells[region.lastColumn + 1]?.spanLeft) region.lastColumn++;
      for (const { row, column } of positionsOf(region)) {
        const regionsOfRow = regions[row];
        if (regionsOfRow) regionsOfRow[column] = region;
      }
    });
  });
  return regions;
}

/** An empty value is an explicit "no border", which a patch of the width must not make visible. */
export function patchBorder(current: string | undefined, patch: Border, fallback?: string): string {
  const base = extractBorderValues(fallback);
  // With an empty current value, a width of 2px gives 2px with style "none". With an undefined
  // one, style and color come from the fallback.
  const own: Border =
    current === '' ? { width: '0px', style: 'none' } : extractBorderValues(current);
  return combineBorderValue({
    width: patch.width ?? own.width ?? base.width ?? '1px',
    style: patch.style ?? own.style ?? base.style ?? 'solid',
    color: patch.color ?? own.color ?? base.color,
  });
}

/** Writes spanned positions too, so that the borders survive splitting a merged cell. */
export function updateRegion(
  table: ReadonlyContentModelTable,
  region: CellRegion,
  getBorders: (format: BorderFormat) => BorderFormat,
): void {
  for (const { row, column } of positionsOf(region)) {
    const readonlyCell = table.rows[row]?.cells[column];
    if (!readonlyCell) continue;
    const cell = mutateBlock(readonlyCell);
    // Sides that getBorders leaves out keep their present value.
    Object.assign(cell.format, getBorders(cell.format));
    updateTableCellMetadata(cell, (metadata) => ({ ...metadata, borderOverride: true }));
  }
}

/** Separate borders are not shared. The core collapses those of any other table that it edits. */
const hasSeparateBorders = (format: ReadonlyContentModelTable['format']) =>
  Boolean(format.cellSpacing) ||
  (!format.borderCollapse && Boolean(format.legacyTableBorder || format.cellPadding));

/** Patches all sides of the selected cells, and the sides that their neighbors share with them. */
export function setSelectedCellBorders(editor: IEditor, patch: Border): void {
  formatTableWithContentModel(editor, 'setSelectedCellBorders', (table) => {
    const selection = getSelectedCells(table);
    if (!selection) return;
    const regions = getCellRegions(table);
    const sidesByRegion = new Map<CellRegion, Set<BorderSide>>();
    // Adds to the sides already collected, so a region reached from several cells is still patched
    // once. Positions outside the grid have no region and are ignored.
    const mark = (region: CellRegion | undefined, ...sides: BorderSide[]) => {
      if (region)
        sidesByRegion.set(region, new Set([...(sidesByRegion.get(region) ?? []), ...sides]));
    };
    for (const position of positionsOf(selection)) {
      const region = regions[position.row]?.[position.column];
      if (!region) continue;
      mark(region, ...borderSides);
      if (hasSeparateBorders(table.format)) continue;
      // Visits the whole outline of a merged cell: one that covers columns 1 and 2 marks the
      // bottom of both cells above it.
      for (const { row, column } of positionsOf(region)) {
        mark(regions[region.firstRow - 1]?.[column], 'borderBottom');
        mark(regions[region.lastRow + 1]?.[column], 'borderTop');
        mark(regions[row]?.[region.firstColumn - 1], 'borderRight');
        mark(regions[row]?.[region.lastColumn + 1], 'borderLeft');
      }
    }
    // An unselected neighbor has only its shared sides in the set, so its other borders stay as
    // they are.
    for (const [region, sides] of sidesByRegion) {
      updateRegion(table, region, (format) =>
        Object.fromEntries(
          [...sides].map((side) => [side, patchBorder(format[side], patch, defaultCellBorder)]),
        ),
      );
    }
  });
}
