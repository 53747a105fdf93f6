/*
 * Turns pointer movement over the body into opening and closing the active table, using one timer
 * to delay opening and another to delay closing. Entering a table cancels the closing timer, which
 * lets the pointer cross a gap to the bars or toolbar. Escape records the table as dismissed, so
 * that a pointer still over it does not reopen it.
 */
import { asElement } from 'mail-html-renderer';
import type { ActiveTable } from './createActiveTable.ts';

const hoverDelayMs = 400;
const hideDelayMs = 300;

interface TableHoverOptions {
  active: ActiveTable;
  hasDelay: boolean;
  findTable: (target: EventTarget | null) => HTMLTableElement | undefined;
}

/** Opens the tool on the table under the pointer, and closes it once the pointer has left. */
export function createTableHover({ active, hasDelay, findTable }: TableHoverOptions) {
  let pending: { table: Element; timer: number } | undefined;
  let dismissedTable: Element | undefined;
  let hideTimer: number | undefined;

  function cancelPending() {
    clearTimeout(pending?.timer);
    pending = undefined;
  }

  const cancelHide = () => clearTimeout(hideTimer);

  function cancel() {
    cancelPending();
    cancelHide();
  }

  function close(clearNativeSelection = true) {
    cancel();
    active.close(clearNativeSelection);
  }

  function open(table: HTMLTableElement) {
    cancel();
    active.open(table);
  }

  function scheduleHide() {
    cancelHide();
    // Capture is checked when the timer fires, so a capture begun in the meantime keeps the tool
    // open.
    hideTimer = window.setTimeout(() => !active.isCapturing() && close(), hideDelayMs);
  }

  return {
    cancelPending,
    cancelHide,
    scheduleHide,
    close,
    /** For a table that the user has clicked. */
    open(table: HTMLTableElement) {
      dismissedTable = undefined;
      open(table);
    },
    enter(event: MouseEvent) {
      const table = findTable(event.target);
      if (!table) return;
      cancelHide();
      // A held button means a drag is passing over, not a hover.
      if (active.isCapturing() || table === dismissedTable || event.buttons !== 0) return;
      const openTable = active.getGrid()?.table;
      if (!hasDelay || table === openTable) return open(table);
      // Mouseover fires again for each cell entered; restarting the timer would put off opening
      // while the pointer moves.
      if (pending?.table === table) return;
      if (openTable) close();
      else cancelPending();
      pending = { table, timer: window.setTimeout(() => open(table), hoverDelayMs) };
    },
    leave({ relatedTarget }: MouseEvent) {
      const next = findTable(relatedTarget);
      if (pending?.table !== next) cancelPending();
      // With the delay, moving between cells of a dismissed table keeps it dismissed.
      if (hasDelay && next && next === dismissedTable) return;
      const openTable = active.getGrid()?.table;
      const isInside = next !== undefined && next === openTable;
      if (isInside || active.overlay.contains(asElement(relatedTarget))) return;
      dismissedTable = undefined;
      if (openTable) scheduleHide();
    },
    /** Closes the tool, which stays away until the pointer has left the table. Returns if it was open. */
    dismiss(): boolean {
      // A table still waiting to open is dismissed too, though that alone does not count as having
      // been open.
      if (pending) {
        dismissedTable = pending.table;
        cancelPending();
      }
      const openTable = active.getGrid()?.table;
      if (!openTable) return false;
      dismissedTable = openTable;
      close();
      return true;
    },
  };
}
