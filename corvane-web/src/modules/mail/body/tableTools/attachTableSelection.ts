/*
 * Connects the table tools to one rendered mail body. It picks the tables that qualify, builds the
 * active table with its hover and drag helpers, and routes DOM events to them. Hovering or
 * pressing opens a table, a press on a cell while capturing or on a bar starts a drag, and a copy
 * event serializes the selected rectangle or, for an explicit copy without one, the whole table.
 * The body has its own document inside the frame, so both documents need listeners. Callers must
 * dispose the handle to remove the listeners, marks, style sheet and bars.
 */
import { asElement } from 'mail-html-renderer';
import {
  type ActiveTableOptions,
  activeAttribute,
  capturingAttribute,
  createActiveTable,
} from './createActiveTable.ts';
import { createCellDrag } from './createCellDrag.ts';
import { selectedAttribute } from './createCellSelection.ts';
import { createTableHover } from './createTableHover.ts';
import { forwardWheel } from './forwardWheel.ts';
import { serializeCells } from './serializeCells.ts';
import { isSelectableTable } from './tableGrid.ts';
import { accentColor } from './tableOverlay.ts';

export type { TableToolState } from './createActiveTable.ts';

const selectableAttribute = 'data-mail-table-selectable';
const interactiveSelector =
  'a[href], img, button, input, select, textarea, [contenteditable="true"]';

/**
 * The native selection is made transparent because selecting cells keeps a native range on the
 * focused cell. The oversized inset shadow tints a cell over its own background without replacing
 * it.
 */
const markStyles = `
  [${activeAttribute}] { outline: 1px solid ${accentColor}66; outline-offset: -1px; }
  [${capturingAttribute}], [${capturingAttribute}] * { cursor: cell !important; }
  [${capturingAttribute}] ::selection { background: transparent; }
  [${selectedAttribute}] { box-shadow: inset 0 0 0 9999px ${accentColor}33; }`;

export interface TableSelectionOptions extends ActiveTableOptions {
  /**
   * When false, a table opens as soon as the pointer enters it.
   */
  hasHoverDelay: boolean;
  /** A right click on the selected cells. */
  onContextMenu: (event: MouseEvent) => void;
  onCopied: (copy: {
    source: string;
    scope: 'selection' | 'table';
    rows: number;
    columns: number;
  }) => void;
}

export type TableSelectionHandle = ReturnType<typeof attachTableSelection>;

type Listeners = { [Type in keyof DocumentEventMap]?: (event: DocumentEventMap[Type]) => void };

/** Lets the user select rectangles of cells in a rendered body and copy them for a spreadsheet. */
export function attachTableSelection(options: TableSelectionOptions) {
  const { frame, root, toolbar, hasHoverDelay } = options;
  const bodyDocument = root.ownerDocument;
  // Collected once, so a table added to the body later gets no tools.
  const tables = new Set([...root.querySelectorAll('table')].filter(isSelectableTable));

  function findTable(target: EventTarget | null) {
    const table = asElement(target)?.closest('table');
    return table && tables.has(table) ? table : undefined;
  }
  const findCell = (target: EventTarget | null) =>
    asElement(target)?.closest('td, th') ?? undefined;
  function findPosition(target: EventTarget | null) {
    const cell = findCell(target);
    // Looks in the open grid only, so a cell of another table gives undefined. `active` is
    // declared below, which works because this first runs from an event.
    return cell && active.getGrid()?.cells.get(cell);
  }

  const active = createActiveTable(options);
  const { overlay, selection } = active;
  const hover = createTableHover({ active, hasDelay: hasHoverDelay, findTable });
  const drag = createCellDrag({ active, bodyDocument, findPosition });
  // Set only while `copy` runs, which is how `handleCopy` tells the tool's own copy from a native
  // one.
  let explicitCopy: { source: string; isDone: boolean } | undefined;

  function down(event: MouseEvent) {
    hover.cancelPending();
    const cell = findCell(event.target);
    // Keeps a right press from disturbing the selection. The contextmenu event still follows and
    // reaches `openContextMenu`.
    if (event.button === 2 && selection.has(cell)) {
      event.preventDefault();
      event.stopPropagation();
    }
    if (event.button !== 0) return;
    const table = findTable(event.target);
    // While capturing in the open table, links and images are selected like other cell content.
    // Otherwise a press on one closes the tool and keeps its normal effect.
    const isCapturingHere = active.isCapturing() && table === active.getGrid()?.table;
    const isInteractive = asElement(event.target)?.closest(interactiveSelector);
    if (!cell || !table || (isInteractive && !isCapturingHere)) return hover.close();
    // Must come before the position lookup, which reads the open grid. Opening a different table
    // also ends the capture, so a press that switches tables starts no drag.
    hover.open(table);
    const position = findPosition(cell);
    if (active.isCapturing() && position) drag.start(event, position);
  }

  function click(event: MouseEvent) {
    // The click that follows a captured press must not follow a link in the cell.
    if (!active.isCapturing() || !findPosition(event.target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  function openContextMenu(event: MouseEvent) {
    if (!selection.has(findCell(event.target))) return;
    event.preventDefault();
    options.onContextMenu(event);
  }

  function keydown(event: KeyboardEvent) {
    // `dismiss` returns false when no table was open, and Escape then stays available to the page.
    if (event.key !== 'Escape' || !hover.dismiss()) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // Focus may be in the toolbar, which has just been hidden.
    frame.focus();
  }

  function pressOutside({ target }: MouseEvent) {
    const element = asElement(target);
    if (!active.getGrid() || target === frame || overlay.contains(element)) return;
    // The tool's own context menu is a menu of the page.
    if (!element?.closest('[role="menu"]')) hover.close();
  }

  function handleCopy(event: ClipboardEvent) {
    const grid = active.getGrid();
    if (!grid || !event.clipboardData || !root.isConnected) return;
    const rectangle = selection.getBounds();
    // This handler listens on both documents. A native copy is taken over only in the body and
    // only with a rectangle; other copies keep their normal result.
    if (!explicitCopy && (!rectangle || event.currentTarget !== bodyDocument)) return;
    const wholeTable = { top: 0, left: 0, bottom: grid.rows.length - 1, right: grid.width - 1 };
    const bounds = rectangle ?? wholeTable;
    const { text, html } = serializeCells(grid, bounds);
    event.clipboardData.setData('text/html', html);
    event.clipboardData.setData('text/plain', text);
    event.preventDefault();
    event.stopImmediatePropagation();
    if (explicitCopy) explicitCopy.isDone = true;
    // Clears the selection, so the bounds have to be read before this.
    active.setCapture(false);
    // Bounds are inclusive, hence the added one: columns 1 to 3 count as 3.
    options.onCopied({
      source: explicitCopy?.source ?? 'native',
      scope: rectangle ? 'selection' : 'table',
      rows: bounds.bottom - bounds.top + 1,
      columns: bounds.right - bounds.left + 1,
    });
  }

  function wheel(event: WheelEvent) {
    const grid = active.getGrid();
    if (grid) forwardWheel(event, grid.table, root, frame);
  }

  const listening = new AbortController();
  function listen(target: EventTarget, capture: boolean, listeners: Listeners) {
    for (const [type, listener] of Object.entries(listeners)) {
      target.addEventListener(type, listener as EventListener, {
        capture,
        signal: listening.signal,
      });
    }
  }

  for (const table of tables) table.setAttribute(selectableAttribute, '');
  const sheet = bodyDocument.createElement('style');
  sheet.textContent = markStyles;
  if (tables.size > 0) bodyDocument.head.append(sheet);
  listen(bodyDocument, true, {
    mouseover: hover.enter,
    mouseout: hover.leave,
    mousedown: down,
    mousemove: drag.move,
    mouseup: drag.release,
    click,
    contextmenu: openContextMenu,
    keydown,
    copy: handleCopy,
  });
  // A drag can be released over a bar or elsewhere in the page, and the tool's own copy fires on
  // this document.
  listen(document, true, { mouseup: drag.release, mousedown: pressOutside, copy: handleCopy });
  listen(toolbar, true, { keydown });
  // Not captured, since capturing listeners would also receive mouseenter and mouseleave for the
  // toolbar's children.
  listen(toolbar, false, {
    mouseenter: hover.cancelHide,
    focusin: hover.cancelHide,
    mouseleave: hover.leave,
    // When focus moves between two toolbar buttons, the focusin that follows cancels this timer.
    focusout: () => !toolbar.matches(':hover') && hover.scheduleHide(),
    wheel,
  });
  for (const axis of ['row', 'column'] as const) {
    listen(overlay.bars[axis], false, {
      mousedown: (event) => drag.pressBar(axis, event),
      mousemove: (event) => drag.hoverBar(axis, event),
      mouseenter: hover.cancelHide,
      mouseleave(event) {
        active.hoverLine(undefined);
        hover.leave(event);
      },
      wheel,
    });
  }

  return {
    toggleCapture: () => active.getGrid() && active.setCapture(!active.isCapturing()),
    close: () => hover.close(),
    /** Copies the rectangle, or else the whole table. Returns whether the clipboard was filled. */
    copy(source: string): boolean {
      const copy = { source, isDone: false };
      // The copy event is dispatched synchronously inside `execCommand`, so `handleCopy` has
      // already set `isDone` when that returns.
      explicitCopy = copy;
      try {
        // Unlike the asynchronous clipboard, this needs no permission.
        document.execCommand('copy');
        return copy.isDone;
      } finally {
        // Left set, it would make a later native copy count as explicit.
        explicitCopy = undefined;
      }
    },
    dispose() {
      // Also cancels the timers, so none fires after disposal. Passing false leaves the reader's
      // native selection alone.
      hover.close(false);
      for (const table of tables) table.removeAttribute(selectableAttribute);
      sheet.remove();
      overlay.dispose();
      listening.abort();
    },
  };
}
