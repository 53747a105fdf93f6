/*
 * Keeps at most one overlay of handles, on the table that holds the caret. Editor events choose
 * the table through `follow`, which swaps the overlay, while changes of content, size or scroll
 * position go straight to `repaint`, which places the handles again. Clicks on the handles come
 * back as overlay events and become a selection in the table's model or open the table menu.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { quickTableTpl } from '../../templates/editorChrome.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import type { EditorTable } from './EditorTable.ts';
import {
  bindTableWrapEvent,
  getSuitedRow,
  InlineQuickTable,
  repaintInlineQuickTable,
} from './InlineQuickTable.ts';
import { getEditorTable, getTableByRange } from './tableLookup.ts';
import { showTableMenu } from './tableMenu.ts';

/** Shows handles at the table in which the caret is: they select its rows and columns. */
export class QuickTable extends BaseObject implements EditorPlugin {
  static override className = 'QuickTable';

  declare private editor: Editor;
  /** As large as the text, so that nothing hangs over its edges. */
  declare private container: HTMLElement;
  declare private overlay: InlineQuickTable | null;
  declare private resizeObserver: ResizeObserver;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.overlay = null;
    this.container = domUtils.append(
      editor.getEditorContainer(),
      '<div class="e_quicktable_area"></div>',
    );
    const repaint = () => this.repaint();
    this.resizeObserver = new ResizeObserver(repaint);
    editor.on('ChangeNode', () => this.follow(getTableByRange(editor)));
    editor.on('AfterInsertTable', (table) => this.follow(table));
    editor.on('ChangeContent', repaint);
    editor.on('ChangeContentEditable', (isEditable) => {
      if (!isEditable) this.follow(null);
    });
    editor.getDoc().addEventListener('scroll', repaint, { passive: true });
  }

  override dispose(): void {
    this.resizeObserver?.disconnect();
    this.overlay?.dispose();
    super.dispose();
  }

  /**
   * The same table again keeps its overlay and is only repainted. For another one, the old overlay
   * and its size observation go first, so two tables are never followed at once. With null,
   * nothing replaces them.
   */
  private follow(table: HTMLTableElement | null): void {
    if (this.overlay?.cfg_table !== table) {
      this.overlay?.dispose();
      this.resizeObserver.disconnect();
      this.overlay = table && this.createOverlay(table);
      if (table) this.resizeObserver.observe(table);
    }
    this.repaint();
  }

  private repaint(): void {
    const { overlay } = this;
    if (!overlay) return;
    // A table taken out of the document has no place to measure, so its overlay goes.
    // `follow(null)` calls `repaint` once more, which returns at once because `overlay` is null by
    // then.
    if (!overlay.cfg_table.isConnected) {
      this.follow(null);
      return;
    }
    // Repeated at each repaint, because a wrapper may be put around the table later. Once a
    // handler is bound, the call returns early.
    bindTableWrapEvent(overlay);
    repaintInlineQuickTable(overlay);
    // Run by hand so that the column handles line up now and not only at the next scroll event.
    overlay.scrollHandler?.();
  }

  private createOverlay(table: HTMLTableElement): InlineQuickTable {
    const overlay = new InlineQuickTable({
      cfg_dom_node: domUtils.append(this.container, quickTableTpl()),
      cfg_table: table,
      cfg_inline_container: this.container,
      cfg_remove_on_dispose: 1,
    });
    const trigger = domUtils.find(overlay.el, '.e_quicktable_trigger');
    trigger?.setAttribute('title', getMessage('editor.table.menu'));
    domUtils.show(trigger);
    domUtils.show(overlay.el);
    overlay.on('OpenQuickTable', (node) => {
      this.editor.execCommand('selectalltable', table);
      showTableMenu({ editor: this.editor, table }, { trigger: node, verticalSpacing: 4 });
    });
    overlay.on('SelectQuickRow', (n) => {
      this.select(table, (model) => model.selectRows({ beginRowIndex: n, endRowIndex: n }));
    });
    overlay.on('SelectQuickColumn', (n) => {
      this.select(table, (model) => {
        // Cells of other rows can be merged, so their positions say little about columns.
        const range = model.getRangeOf(getSuitedRow(table)?.cells[n]);
        // `n` counts cells, not columns. If the cell's range goes from column 1 to 2, both columns
        // are selected.
        const { beginColIndex, endColIndex } = range ?? {};
        if (range) model.selectColumns({ beginColIndex, endColIndex });
      });
    });
    return overlay;
  }

  /**
   * The model is updated before the callback, so that indexes are looked up in the table as it is
   * now. The selection flag and the event follow the callback because they report its result.
   */
  private select(table: HTMLTableElement, select: (model: EditorTable) => void): void {
    const model = getEditorTable(table, this.editor);
    if (!model) return;
    model.update();
    select(model);
    this.editor.selection.setSelectedRange(model.hasSelected());
    this.editor.fire('SelectTableCell', table);
  }
}
