/** Columns of cells by row. A cell holds the id of the block that occupies it. */
export type Grid = (string | undefined)[][];

/** Blocks may run past the last row; only a group's start must lie within `rowCount`. */
export function createGridService({ rowCount }: { rowCount: number }) {
  const columns: Grid = [];
  const isRowUsed = (row: number) => columns.some((cells) => cells[row] !== undefined);
  const continuesInto = (row: number) =>
    columns.some((cells) => cells[row] !== undefined && cells[row] === cells[row - 1]);

  return {
    findAvailableColumn(rowStart: number, rowLength: number): number | undefined {
      const index = columns.findIndex((cells) =>
        cells.slice(rowStart, rowStart + rowLength).every((id) => id === undefined),
      );
      return index < 0 ? undefined : index;
    },

    insertColumnAtEnd: () => columns.push([]) - 1,

    mark(column: number, rowStart: number, rowLength: number, id: string): void {
      const cells = columns[column] ?? [];
      for (let row = rowStart; row < rowStart + rowLength; row++) cells[row] = id;
    },

    /** The next blocks that overlap directly or through others, with the columns that they use. */
    findIsolatedSubGrid(start: number) {
      let rowStart = start;
      while (rowStart < rowCount && !isRowUsed(rowStart)) rowStart++;
      if (rowStart >= rowCount) return undefined;
      let rowEnd = rowStart + 1;
      while (continuesInto(rowEnd)) rowEnd++;
      const subGrid = columns
        .map((cells) => cells.slice(rowStart, rowEnd))
        .filter((cells) => cells.some((id) => id !== undefined));
      return { subGrid, rowStart, rowLength: rowEnd - rowStart };
    },
  };
}
