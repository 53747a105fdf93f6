/** Where a cell is in the grid of its table. The same record stands in every slot it covers. */
export interface CellInfo {
  rowIndex: number;
  colIndex: number;
  rowSpan: number;
  colSpan: number;
  /** The cell's position among the cells of its row. */
  cellIndex: number;
}

/** A rectangle of slots, with both ends included. */
export interface CellsRange {
  beginRowIndex: number;
  beginColIndex: number;
  endRowIndex: number;
  endColIndex: number;
}

/** A slot is empty only in tables whose rows have different lengths. */
export type IndexTable = (CellInfo | undefined)[][];

export interface TableGrid {
  indexTable: IndexTable;
  infos: Map<HTMLTableCellElement, CellInfo>;
}

/**
 * Reads the grid as browsers lay it out: a row span ends with its section. Spans that would reach
 * into another cell, or into columns that other rows don't have, are shorter in the grid.
 */
export function readTableGrid(table: HTMLTableElement): TableGrid {
  const rows = [...table.rows];
  const indexTable: IndexTable = rows.map(() => []);
  const infos = new Map<HTMLTableCellElement, CellInfo>();
  const sectionEnds = findSectionEnds(rows);

  rows.forEach((row, rowIndex) => {
    const slots = indexTable[rowIndex] ?? [];
    const rowsLeft = (sectionEnds[rowIndex] ?? 0) - rowIndex;
    let colIndex = 0;
    [...row.cells].forEach((cell, cellIndex) => {
      while (slots[colIndex]) colIndex += 1;
      let colSpan = 1;
      while (colSpan < cell.colSpan && !slots[colIndex + colSpan]) colSpan += 1;
      // 0 means up to the end of the section.
      const rowSpan = Math.min(cell.rowSpan || rowsLeft, rowsLeft);
      const info = { rowIndex, colIndex, rowSpan, colSpan, cellIndex };
      infos.set(cell, info);
      for (const covered of indexTable.slice(rowIndex, rowIndex + rowSpan)) {
        for (let n = 0; n < colSpan; n += 1) covered[colIndex + n] = info;
      }
      colIndex += colSpan;
    });
  });

  const colsNum = countUsedColumns(indexTable);
  const fullRows = indexTable.map((slots) => Array.from({ length: colsNum }, (_, n) => slots[n]));
  return { indexTable: fullRows, infos };
}

/** The rectangle grows until no cell reaches out of it. */
export function includeWholeCells(indexTable: IndexTable, range: CellsRange): CellsRange {
  const whole = { ...range };
  let isGrowing = true;
  while (isGrowing) {
    isGrowing = false;
    for (const info of listInfos(indexTable, whole)) {
      const { rowIndex, colIndex } = info;
      const lastRow = rowIndex + info.rowSpan - 1;
      const lastCol = colIndex + info.colSpan - 1;
      if (
        rowIndex >= whole.beginRowIndex &&
        colIndex >= whole.beginColIndex &&
        lastRow <= whole.endRowIndex &&
        lastCol <= whole.endColIndex
      ) {
        continue;
      }
      isGrowing = true;
      whole.beginRowIndex = Math.min(whole.beginRowIndex, rowIndex);
      whole.beginColIndex = Math.min(whole.beginColIndex, colIndex);
      whole.endRowIndex = Math.max(whole.endRowIndex, lastRow);
      whole.endColIndex = Math.max(whole.endColIndex, lastCol);
    }
  }
  return whole;
}

/** The cells in a rectangle, each once, in the order of their first slots in it. */
export function listInfos(indexTable: IndexTable, range: CellsRange): Set<CellInfo> {
  const infos = new Set<CellInfo>();
  for (const slots of indexTable.slice(range.beginRowIndex, range.endRowIndex + 1)) {
    for (const info of slots.slice(range.beginColIndex, range.endColIndex + 1)) {
      if (info) infos.add(info);
    }
  }
  return infos;
}

/** For each row, the index after the last row of its section. */
function findSectionEnds(rows: HTMLTableRowElement[]): number[] {
  const ends: number[] = [];
  for (let n = rows.length - 1; n >= 0; n -= 1) {
    const isLast = rows[n]?.parentNode !== rows[n + 1]?.parentNode;
    ends[n] = isLast ? n + 1 : (ends[n + 1] ?? n + 1);
  }
  return ends;
}

/** Cuts off columns that only some rows reach, with spans: a heading often spans too many. */
function countUsedColumns(indexTable: IndexTable): number {
  let colsNum = Math.max(0, ...indexTable.map((slots) => slots.length));
  while (colsNum > 1) {
    const col = colsNum - 1;
    const infos = new Set(indexTable.map((slots) => slots[col]));
    const isUsed = !infos.has(undefined) || [...infos].some((info) => info?.colIndex === col);
    if (isUsed) break;
    for (const info of infos) if (info) info.colSpan -= 1;
    colsNum -= 1;
  }
  return colsNum;
}
