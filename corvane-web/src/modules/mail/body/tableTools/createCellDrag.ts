import type { ActiveTable } from './createActiveTable.ts';
import { lineAt } from './tableGeometry.ts';
import { type Axis, type CellPosition, lineSpan } from './tableGrid.ts';

interface CellDragOptions {
  active: ActiveTable;
  bodyDocument: Document;
  findPosition: (target: EventTarget | null) => CellPosition | undefined;
}

/** Selects cells with the mouse: from cell to cell, or whole rows and columns in their bars. */
export function createCellDrag({ active, bodyDocument, findPosition }: CellDragOptions) {
  let drag: { axis?: Axis; lastFocus: unknown } | undefined;

  function start(event: MouseEvent, position: CellPosition, axis?: Axis) {
    // No native text selection, but the press travels on so that the page's menus close.
    event.preventDefault();
    active.selection.start(position, event.shiftKey);
    bodyDocument.defaultView?.focus();
    drag = { axis, lastFocus: position };
    active.selectTo(position, axis);
  }

  /** `key` identifies the focus, so that moving within one cell or line costs nothing. */
  function dragTo(key: unknown, getFocus: () => CellPosition | undefined) {
    if (!drag || drag.lastFocus === key) return;
    drag.lastFocus = key;
    const focus = getFocus();
    if (focus) active.selectTo(focus, drag.axis);
  }

  function dragToLine(axis: Axis, index: number) {
    const grid = active.getGrid();
    dragTo(index, () => grid && lineSpan(grid, axis, index));
  }

  /** A drag ends with its button, and with the capture, as after a copy. */
  function endUnlessPressed({ buttons }: MouseEvent) {
    if (buttons !== 1 || !active.isCapturing()) drag = undefined;
  }

  function lineUnder(axis: Axis, { clientX, clientY }: MouseEvent) {
    const geometry = active.measure();
    return geometry ? lineAt(geometry, axis, axis === 'row' ? clientY : clientX) : 0;
  }

  return {
    start,
    move(event: MouseEvent) {
      endUnlessPressed(event);
      const position = drag && findPosition(event.target);
      if (!position) return;
      if (drag?.axis) dragToLine(drag.axis, drag.axis === 'row' ? position.top : position.left);
      else dragTo(position, () => position);
    },
    release() {
      drag = undefined;
    },
    pressBar(axis: Axis, event: MouseEvent) {
      const grid = active.getGrid();
      const line = grid && event.button === 0 && lineSpan(grid, axis, lineUnder(axis, event));
      if (!line) return;
      if (!active.isCapturing()) active.setCapture(true);
      start(event, line, axis);
    },
    hoverBar(axis: Axis, event: MouseEvent) {
      const index = lineUnder(axis, event);
      active.hoverLine({ axis, index });
      endUnlessPressed(event);
      if (drag?.axis === axis) dragToLine(axis, index);
    },
  };
}
