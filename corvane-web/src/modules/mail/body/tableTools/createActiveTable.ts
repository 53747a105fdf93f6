import { createCellSelection } from './createCellSelection.ts';
import { measureInPage, type TableGeometry } from './tableGeometry.ts';
import { type Axis, buildTableGrid, type CellPosition, type TableGrid } from './tableGrid.ts';
import { createTableOverlay, type Line } from './tableOverlay.ts';

export const activeAttribute = 'data-mail-table-active';
export const capturingAttribute = 'data-mail-table-capturing';

export type TableToolState = { hasSelection: boolean };

export interface ActiveTableOptions {
  frame: HTMLIFrameElement;
  root: HTMLElement;
  /** A fixed element of the page, which the tool places and shows. */
  toolbar: HTMLElement;
  onCaptureChange: (capturing: boolean) => void;
  /** Called with undefined when the tool closes. */
  onChange: (state?: TableToolState) => void;
  onSelectionFormed?: (kind: Axis | 'cell') => void;
}

export type ActiveTable = ReturnType<typeof createActiveTable>;

/** The table that the tool is open on: its bars and toolbar, and the cells selected in it. */
export function createActiveTable(options: ActiveTableOptions) {
  const { frame, root, toolbar } = options;
  const bodyDocument = root.ownerDocument;
  const overlay = createTableOverlay(toolbar, frame);
  const selection = createCellSelection(bodyDocument);

  let grid: TableGrid | undefined;
  let rtl = false;
  let positionFrame = 0;
  let hoveredLine: Line | undefined;
  let capturing = false;
  let isSelectionReported = false;

  const measure = (): TableGeometry | undefined =>
    grid && { grid, frame, rtl, rect: measureInPage(grid.table, frame) };

  function place() {
    const geometry = measure();
    if (geometry) overlay.place(geometry, hoveredLine);
  }

  function trackPosition() {
    place();
    positionFrame = requestAnimationFrame(trackPosition);
  }

  /** While it captures, the mouse selects cells in place of text. */
  function setCapture(mode: boolean, clearNativeSelection = true) {
    if (clearNativeSelection && (mode || selection.getBounds())) {
      bodyDocument.getSelection()?.removeAllRanges();
    }
    selection.clear();
    capturing = mode;
    isSelectionReported = false;
    grid?.table.toggleAttribute(capturingAttribute, mode);
    options.onCaptureChange(mode);
    if (grid) options.onChange({ hasSelection: false });
  }

  function close(clearNativeSelection = true) {
    setCapture(false, clearNativeSelection);
    grid?.table.removeAttribute(activeAttribute);
    grid = undefined;
    cancelAnimationFrame(positionFrame);
    hoveredLine = undefined;
    options.onChange();
    overlay.hide();
  }

  overlay.hide();
  return {
    overlay,
    selection,
    getGrid: () => grid,
    isCapturing: () => capturing,
    measure,
    setCapture,
    close,
    open(table: HTMLTableElement) {
      if (table === grid?.table) return place();
      close();
      grid = buildTableGrid(table);
      if (!grid) return;
      rtl = getComputedStyle(table).direction === 'rtl';
      table.setAttribute(activeAttribute, '');
      options.onChange({ hasSelection: false });
      trackPosition();
    },
    /** Highlights a row or column in its bar. */
    hoverLine(line: Line | undefined) {
      hoveredLine = line;
    },
    /** Extends the selection to a cell, or to a whole row or column along an axis. */
    selectTo(focus: CellPosition, axis?: Axis) {
      if (!grid) return;
      selection.selectTo(grid, focus);
      if (!isSelectionReported) options.onSelectionFormed?.(axis ?? 'cell');
      isSelectionReported = true;
      options.onChange({ hasSelection: true });
      place();
    },
  };
}
