/*
 * Opens the table menu and runs its commands on the table it was opened for. The contextmenu
 * handler settles the selection, remembers the table by index and puts the pointer position into
 * the view, which shows the menu. Clipboard actions go through onClipboard, which can keep the
 * menu open with an error, and the others through run, which closes it. Both listeners end with
 * the signal of the context.
 */
import {
  type RowParity,
  setBandedRowColor,
  setSelectedCellBorders,
  setTableCellSpacing,
} from 'editor-content';
import { paste } from 'roosterjs-content-model-core';
import { extractClipboardItems } from 'roosterjs-content-model-dom';
import type { Border, TableOperation } from 'roosterjs-content-model-types';
import type { AsyncImageCopy } from '../clipboard/asyncImageCopy.ts';
import { captureClipboardTarget } from '../clipboard/captureSelection.ts';
import {
  type ClipboardAction,
  cloneTableForClipboard,
  copyTableToClipboard,
  executeClipboardCommand,
  readClipboardForTable,
} from '../clipboard/tableClipboard.ts';
import type { EditorContext } from '../core/editorContext.ts';
import { transformImageSources } from '../images/imageSources.ts';
import { insertParagraphBesideTable, runTableOperation, type TableSide } from './tableCommands.ts';
import {
  ensureTableCellSelection,
  findTableCell,
  isTableCellInCurrentSelection,
  selectCellForClipboard,
  selectEntireTable,
} from './tableSelection.ts';

/** Opens the table menu on a right click or the menu key, and carries out its commands. */
export function createTableMenuController(context: EditorContext, imageCopy: AsyncImageCopy) {
  const { editor, root } = context;
  const doc = root.ownerDocument;
  // An index, because formatting a table replaces its element.
  let tableIndex = -1;
  // Identifies the latest asynchronous paste; an older job sees another object here and gives up.
  let pendingPaste: object | undefined;

  const onClose = () => context.updateView({ tableMenu: undefined });

  function setClipboardError(clipboardError: ClipboardAction | undefined) {
    const { tableMenu } = context.getView();
    // With the menu closed there is nowhere to show the error, and setting one must not open it
    // again.
    if (tableMenu) context.updateView({ tableMenu: { ...tableMenu, clipboardError } });
  }

  function handleTableContextMenu(event: MouseEvent) {
    // The menu key reaches the body itself, and means the cell with the caret.
    const place = event.button === 2 ? event.target : doc.getSelection()?.anchorNode;
    const found = place instanceof Node ? findTableCell(place) : undefined;
    // Tables outside the root and cells in a part that can't be edited keep the default menu of
    // the browser.
    if (!found || !root.contains(found.table) || found.cell.closest('[contenteditable="false"]'))
      return;
    event.preventDefault();
    event.stopPropagation();
    ensureTableCellSelection({ editor, ...found });
    pendingPaste = undefined;
    // Counts nested tables too, in document order, just as run does when it looks the table up
    // again.
    tableIndex = [...root.querySelectorAll('table')].indexOf(found.table);
    context.updateFormatState();
    context.updateView({ tableMenu: { x: event.clientX, y: event.clientY } });
  }

  async function pasteFromAsyncClipboard() {
    const job = {};
    pendingPaste = job;
    // Captured before the first await, since the user can move the caret while the clipboard is
    // being read.
    const isCurrent = captureClipboardTarget(editor, root);
    const read = await readClipboardForTable(doc);
    const data = read.isOk() ? await extractClipboardItems([...read.value.items]) : undefined;
    // Opening the menu again or starting another paste in the meantime makes this result obsolete,
    // including its error.
    if (pendingPaste !== job) return;
    if (!data) return setClipboardError('paste');
    onClose();
    if (isCurrent()) paste(editor, data);
  }

  function onClipboard(action: ClipboardAction) {
    setClipboardError(undefined);
    // Cut and copy need a selection, so a caret becomes a selection of its cell. A paste keeps the
    // caret.
    if (action !== 'paste') selectCellForClipboard(editor);
    // The browser command acts on the focused document part, so the focus must be back in the
    // editor first.
    editor.focus();
    const executed = executeClipboardCommand(doc, action);
    if (executed.isOk() && executed.value) {
      if (action === 'cut') context.handleInput();
      onClose();
    } else if (action === 'paste') {
      // The browser may refuse the paste command, so the asynchronous clipboard is tried before an
      // error is shown.
      void pasteFromAsyncClipboard();
    } else {
      setClipboardError(action);
    }
  }

  // The menu closes without waiting for this, so a failure is reported through showError and not
  // in the menu.
  async function copyTable(table: HTMLTableElement) {
    const { copyEditorImages, imageSrcTransformer } = context.getProps();
    if (copyEditorImages) return void imageCopy.copyTable(table);
    const clone = cloneTableForClipboard(editor, table);
    // The sources are rewritten in the clone, which leaves the images in the editor as they are.
    if (imageSrcTransformer) transformImageSources(clone, imageSrcTransformer.toExportSrc);
    if (!(await copyTableToClipboard(table, clone.innerHTML))) {
      context.showError('editor.rooster.table.copyFailed');
    }
  }

  function run(command: (table: HTMLTableElement) => unknown) {
    // The index is resolved at the time of the command, because an earlier one may have replaced
    // the element. If no table is there, the command is skipped and the menu still closes.
    const table = root.querySelectorAll('table')[tableIndex];
    editor.focus();
    if (table) command(table);
    context.updateFormatState();
    onClose();
  }

  /** A right click would otherwise replace a selection of cells by a caret. */
  function keepCellSelection(event: MouseEvent) {
    if (event.button !== 2 || editor.getDOMSelection()?.type !== 'table') return;
    const found = event.target instanceof Element ? findTableCell(event.target) : undefined;
    if (!found || !isTableCellInCurrentSelection({ editor, ...found })) return;
    event.preventDefault();
    // Runs in the capture phase, so that handlers further down or registered later don't see the
    // click and reset the selection.
    event.stopImmediatePropagation();
  }

  root.addEventListener('mousedown', keepCellSelection, { signal: context.signal, capture: true });
  root.addEventListener('contextmenu', handleTableContextMenu, { signal: context.signal });

  return {
    onClose,
    onClipboard,
    onCopyTable: () => run(copyTable),
    onSelectTable: () => run((table) => selectEntireTable(editor, table)),
    onInsertParagraph: (side: TableSide) =>
      run((table) => insertParagraphBesideTable(editor, table, side)),
    onCellSpacing: (spacing: number) => run(() => setTableCellSpacing(editor, spacing)),
    onBorder: (patch: Border) => run(() => setSelectedCellBorders(editor, patch)),
    onOperation: (operation: TableOperation) => run(() => runTableOperation(editor, operation)),
    onBandedRowColor: (parity: RowParity, color: string) =>
      run((table) => setBandedRowColor({ editor, table, parity, color })),
  };
}

export type TableMenuCommands = ReturnType<typeof createTableMenuController>;
