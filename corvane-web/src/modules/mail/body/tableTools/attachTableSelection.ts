import { asElement } from 'mail-html-renderer';
import { createCellSelection, selectedAttribute } from './createCellSelection.ts';
import { forwardWheel } from './forwardWheel.ts';
import { serializeCells } from './serializeCells.ts';
import { lineAt, measureInPage, type TableGeometry } from './tableGeometry.ts';
import {
  type Axis,
  buildTableGrid,
  type CellPosition,
  isSelectableTable,
  lineSpan,
  type TableGrid,
} from './tableGrid.ts';
import { accentColor, createTableOverlay, type Line } from './tableOverlay.ts';

const selectableAttribute = 'data-mail-table-selectable';
const activeAttribute = 'data-mail-table-active';
const capturingAttribute = 'data-mail-table-capturing';
const hoverDelayMs = 400;
const hideDelayMs = 300;
const interactiveSelector =
  'a[href], img, button, input, select, textarea, [contenteditable="true"]';

const markStyles = `
  [${activeAttribute}] { outline: 1px solid ${accentColor}66; outline-offset: -1px; }
  [${capturingAttribute}], [${capturingAttribute}] * { cursor: cell !important; }
  [${capturingAttribute}] ::selection { background: transparent; }
  [${selectedAttribute}] { box-shadow: inset 0 0 0 9999px ${accentColor}33; }`;

export type TableToolState = { hasSelection: boolean };

export interface TableSelectionOptions {
  frame: HTMLIFrameElement;
  root: HTMLElement;
  /** A fixed element of the page, which the tool places and shows. */
  toolbar: HTMLElement;
  hasHoverDelay: boolean;
  onCaptureChange: (capturing: boolean) => void;
  /** Called with undefined when the tool closes. */
  onChange: (state?: TableToolState) => void;
  /** A right click on the selected cells. */
  onContextMenu: (event: MouseEvent) => void;
  onSelectionFormed?: (kind: Axis | 'cell') => void;
  onCopied: (copy: {
    source: string;
    scope: 'selection' | 'table';
    rows: number;
    columns: number;
  }) => void;
}

export type TableSelectionHandle = ReturnType<typeof attachTableSelection>;

/** Lets the user select rectangles of cells in a rendered body and copy them for a spreadsheet. */
export function attachTableSelection(options: TableSelectionOptions) {
  const { frame, root, toolbar, hasHoverDelay } = options;
  const bodyDocument = root.ownerDocument;
  const tables = new Set([...root.querySelectorAll('table')].filter(isSelectableTable));
  const overlay = createTableOverlay(toolbar, frame);
  const selection = createCellSelection(bodyDocument);
  const sheet = bodyDocument.createElement('style');
  const listening = new AbortController();

  let grid: TableGrid | undefined;
  let rtl = false;
  let pendingHover: { table: Element; timer: number } | undefined;
  let dismissedTable: Element | undefined;
  let hideTimer: number | undefined;
  let positionFrame = 0;
  let hoveredLine: Line | undefined;
  let capturing = false;
  let drag: { axis?: Axis; lastFocus: unknown } | undefined;
  let isSelectionReported = false;
  let explicitCopy: { source: string; isDone: boolean } | undefined;

  function tableOf(target: EventTarget | null) {
    const table = asElement(target)?.closest('table');
    return table && tables.has(table) ? table : undefined;
  }
  const cellOf = (target: EventTarget | null) => asElement(target)?.closest('td, th') ?? undefined;
  function positionOf(target: EventTarget | null) {
    const cell = cellOf(target);
    return cell && grid?.cells.get(cell);
  }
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

  function cancelHover() {
    clearTimeout(pendingHover?.timer);
    pendingHover = undefined;
  }

  const cancelHide = () => clearTimeout(hideTimer);

  function scheduleHide() {
    cancelHide();
    hideTimer = window.setTimeout(() => !capturing && close(), hideDelayMs);
  }

  function setCapture(mode: boolean, clearNativeSelection = true) {
    if (clearNativeSelection && (mode || selection.getBounds())) {
      bodyDocument.getSelection()?.removeAllRanges();
    }
    selection.clear();
    drag = undefined;
    capturing = mode;
    isSelectionReported = false;
    grid?.table.toggleAttribute(capturingAttribute, mode);
    options.onCaptureChange(mode);
    if (grid) options.onChange({ hasSelection: false });
  }

  function close(clearNativeSelection = true) {
    cancelHover();
    cancelHide();
    setCapture(false, clearNativeSelection);
    grid?.table.removeAttribute(activeAttribute);
    grid = undefined;
    cancelAnimationFrame(positionFrame);
    hoveredLine = undefined;
    options.onChange();
    overlay.hide();
  }

  function activate(table: HTMLTableElement) {
    cancelHover();
    cancelHide();
    if (table === grid?.table) return place();
    close();
    grid = buildTableGrid(table);
    if (!grid) return;
    rtl = getComputedStyle(table).direction === 'rtl';
    table.setAttribute(activeAttribute, '');
    options.onChange({ hasSelection: false });
    trackPosition();
  }

  function hover(event: MouseEvent) {
    const table = tableOf(event.target);
    if (!table) return;
    cancelHide();
    if (capturing || drag || table === dismissedTable || event.buttons !== 0) return;
    if (!hasHoverDelay || table === grid?.table) return activate(table);
    if (pendingHover?.table === table) return;
    if (grid) close();
    else cancelHover();
    pendingHover = { table, timer: window.setTimeout(() => activate(table), hoverDelayMs) };
  }

  function leave({ relatedTarget }: MouseEvent) {
    const next = tableOf(relatedTarget);
    if (pendingHover?.table !== next) cancelHover();
    if (hasHoverDelay && next && next === dismissedTable) return;
    if ((next && next === grid?.table) || overlay.contains(asElement(relatedTarget))) return;
    dismissedTable = undefined;
    if (grid) scheduleHide();
  }

  function selectTo(focus: CellPosition) {
    if (!grid) return;
    selection.selectTo(grid, focus);
    if (!isSelectionReported) options.onSelectionFormed?.(drag?.axis ?? 'cell');
    isSelectionReported = true;
    options.onChange({ hasSelection: true });
    place();
  }

  function startDrag(event: MouseEvent, position: CellPosition, axis?: Axis) {
    // No native text selection, but the press travels on so that the page's menus close.
    event.preventDefault();
    selection.start(position, event.shiftKey);
    bodyDocument.defaultView?.focus();
    drag = { axis, lastFocus: position };
    selectTo(position);
  }

  /** `key` identifies the focus, so that moving within one cell or line costs nothing. */
  function dragTo(key: unknown, getFocus: () => CellPosition | undefined) {
    if (!drag || drag.lastFocus === key) return;
    drag.lastFocus = key;
    const focus = getFocus();
    if (focus) selectTo(focus);
  }

  function dragToLine(axis: Axis, index: number) {
    dragTo(index, () => grid && lineSpan(grid, axis, index));
  }

  function down(event: MouseEvent) {
    cancelHover();
    const cell = cellOf(event.target);
    if (event.button === 2 && selection.has(cell)) {
      event.preventDefault();
      event.stopPropagation();
    }
    if (event.button !== 0) return;
    const table = tableOf(event.target);
    const isCapturingHere = capturing && table === grid?.table;
    const isInteractive = asElement(event.target)?.closest(interactiveSelector);
    if (!cell || !table || (isInteractive && !isCapturingHere)) return close();
    dismissedTable = undefined;
    activate(table);
    const position = positionOf(cell);
    if (capturing && position) startDrag(event, position);
  }

  function move(event: MouseEvent) {
    if (event.buttons !== 1) drag = undefined;
    const position = drag && positionOf(event.target);
    if (!position) return;
    if (drag?.axis) dragToLine(drag.axis, drag.axis === 'row' ? position.top : position.left);
    else dragTo(position, () => position);
  }

  function release() {
    drag = undefined;
  }

  function click(event: MouseEvent) {
    if (!capturing || !positionOf(event.target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  function openContextMenu(event: MouseEvent) {
    if (!selection.has(cellOf(event.target))) return;
    event.preventDefault();
    options.onContextMenu(event);
  }

  function keydown(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    if (pendingHover) {
      dismissedTable = pendingHover.table;
      cancelHover();
    }
    if (!grid) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    dismissedTable = grid.table;
    close();
    frame.focus();
  }

  function pressOutside({ target }: MouseEvent) {
    const element = asElement(target);
    if (!grid || target === frame || overlay.contains(element)) return;
    // The tool's own context menu is a menu of the page.
    if (!element?.closest('[role="menu"]')) close();
  }

  function handleCopy(event: ClipboardEvent) {
    if (!grid || !event.clipboardData || !root.isConnected) return;
    const rectangle = selection.getBounds();
    if (!explicitCopy && (!rectangle || event.currentTarget !== bodyDocument)) return;
    const wholeTable = { top: 0, left: 0, bottom: grid.rows.length - 1, right: grid.width - 1 };
    const bounds = rectangle ?? wholeTable;
    const { text, html } = serializeCells(grid, bounds);
    event.clipboardData.setData('text/html', html);
    event.clipboardData.setData('text/plain', text);
    event.preventDefault();
    event.stopImmediatePropagation();
    if (explicitCopy) explicitCopy.isDone = true;
    setCapture(false);
    options.onCopied({
      source: explicitCopy?.source ?? 'native',
      scope: rectangle ? 'selection' : 'table',
      rows: bounds.bottom - bounds.top + 1,
      columns: bounds.right - bounds.left + 1,
    });
  }

  function lineUnder(axis: Axis, { clientX, clientY }: MouseEvent) {
    const geometry = measure();
    return geometry ? lineAt(geometry, axis, axis === 'row' ? clientY : clientX) : 0;
  }

  function pressBar(axis: Axis, event: MouseEvent) {
    const line = grid && event.button === 0 && lineSpan(grid, axis, lineUnder(axis, event));
    if (!line) return;
    if (!capturing) setCapture(true);
    startDrag(event, line, axis);
  }

  function hoverBar(axis: Axis, event: MouseEvent) {
    hoveredLine = { axis, index: lineUnder(axis, event) };
    if (event.buttons !== 1) drag = undefined;
    if (drag?.axis === axis) dragToLine(axis, hoveredLine.index);
  }

  function leaveBar(event: MouseEvent) {
    hoveredLine = undefined;
    leave(event);
  }

  const wheel = (event: WheelEvent) => grid && forwardWheel(event, grid.table, root, frame);

  type Listeners = { [Type in keyof DocumentEventMap]?: (event: DocumentEventMap[Type]) => void };
  function listen(target: EventTarget, capture: boolean, listeners: Listeners) {
    for (const [type, listener] of Object.entries(listeners)) {
      target.addEventListener(type, listener as EventListener, {
        capture,
        signal: listening.signal,
      });
    }
  }

  for (const table of tables) table.setAttribute(selectableAttribute, '');
  sheet.textContent = markStyles;
  if (tables.size > 0) bodyDocument.head.append(sheet);
  overlay.hide();
  listen(bodyDocument, true, {
    mouseover: hover,
    mouseout: leave,
    mousedown: down,
    mousemove: move,
    mouseup: release,
    click,
    contextmenu: openContextMenu,
    keydown,
    copy: handleCopy,
  });
  listen(document, true, { mouseup: release, mousedown: pressOutside, copy: handleCopy });
  listen(toolbar, true, { keydown });
  listen(toolbar, false, {
    mouseenter: cancelHide,
    focusin: cancelHide,
    mouseleave: leave,
    focusout: () => !toolbar.matches(':hover') && scheduleHide(),
    wheel,
  });
  for (const axis of ['row', 'column'] as const) {
    listen(overlay.bars[axis], false, {
      mousedown: (event) => pressBar(axis, event),
      mousemove: (event) => hoverBar(axis, event),
      mouseenter: cancelHide,
      mouseleave: leaveBar,
      wheel,
    });
  }

  return {
    toggleCapture: () => grid && setCapture(!capturing),
    close: () => close(),
    /** Copies the rectangle, or else the whole table. Returns whether the clipboard was filled. */
    copy(source: string): boolean {
      const copy = { source, isDone: false };
      explicitCopy = copy;
      try {
        // Unlike the asynchronous clipboard, this needs no permission.
        document.execCommand('copy');
        return copy.isDone;
      } finally {
        explicitCopy = undefined;
      }
    },
    dispose() {
      close(false);
      for (const table of tables) table.removeAttribute(selectableAttribute);
      sheet.remove();
      overlay.dispose();
      listening.abort();
    },
  };
}
