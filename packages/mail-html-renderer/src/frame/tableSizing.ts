/** Marks a compact table that may widen to its content rather than wrap its cells. */
export const CONTENT_SIZED_TABLE_ATTRIBUTE = 'data-mail-content-sized';

const minColumns = 3;
const maxCellTextLength = 40;
const sampledRows = 50;

/** A grid of short values whose author left its width open. */
function isCompact(table: HTMLTableElement): boolean {
  if (table.hasAttribute('width') || table.style.width || table.querySelector('table'))
    return false;
  const rows = [...table.rows].slice(0, sampledRows);
  const cells = rows.flatMap((row) => [...row.cells]);
  return (
    rows.some((row) => row.cells.length >= minColumns) &&
    cells.every((cell) => cell.textContent.trim().length <= maxCellTextLength)
  );
}

/** Returns a function that sizes the compact tables; it does nothing until the width changes. */
export function createTableSizing(container: HTMLElement, view: Window): () => void {
  const tables = [...container.querySelectorAll('table')].filter(isCompact);
  let lastWidth: number | undefined;

  function isClipped({ parentElement: parent }: Element): boolean {
    if (!parent || parent === container) return false;
    return /^(?:hidden|clip)$/.test(view.getComputedStyle(parent).overflowX) || isClipped(parent);
  }

  return function syncTableSizing() {
    if (tables.length === 0 || view.innerWidth === lastWidth) return;
    lastWidth = view.innerWidth;
    // All reads come before all writes, so a pass computes styles once.
    const clipped = tables.map(isClipped);
    for (const [index, table] of tables.entries()) {
      table.toggleAttribute(CONTENT_SIZED_TABLE_ATTRIBUTE, !clipped[index]);
    }
  };
}
