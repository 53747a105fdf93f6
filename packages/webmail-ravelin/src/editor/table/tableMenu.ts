/*
 * Puts together the context menu of a table and runs what is chosen in it. Items shared with other
 * menus come as command names that are already filtered by availability; the items built here
 * carry a function that closes over the table and its cells. A click hides the menu and then takes
 * one of these two ways. Changes from the settings dialogs are no commands, so they go through
 * recordChange to become undo steps.
 */
import type { ShowArgs } from '../../component/showArgs.ts';
import type { MenuConfig } from '../../menus/Menu.ts';
import { MenuList } from '../../menus/MenuList.ts';
import { BooleanSelectionMenuList } from '../../menus/SelectionMenuList.ts';
import { splitter } from '../../menus/splitter.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import {
  CellSettingsFormDialog,
  InterlaceSettingsFormDialog,
  TableSettingsFormDialog,
} from './dialogs/settingsDialogs.ts';
import { CellAlignList, CellAlignMenu, cellAlignItems } from './menus/CellAlignMenu.ts';
import { TableContextMenu } from './menus/TableContextMenu.ts';
import { recordChange } from './recordChange.ts';
import type { CellArgument } from './tableCellCommands.ts';
import { getEditorTable } from './tableLookup.ts';
import {
  buildCommandParam,
  buildInsertItems,
  buildOperationItems,
  showSettingsDialog,
  type TableMenuContext,
} from './tableMenuItems.ts';
import {
  applyCells,
  applyInterlace,
  applyTable,
  getAllCellsInTable,
  getTableCellAlignState,
} from './tableOperations.ts';

/** An item runs a command, or a function of its own. */
interface TableMenuItem extends ListItem {
  /**
   * Goes before cmd if an item has both.
   */
  run?: () => void;
  cmd?: string;
  /**
   * Passed to cmd only; a run function brings its own values.
   */
  args?: CellArgument;
}

/** Opens the menu for a table, or for a cell of it. */
export function showTableMenu(context: TableMenuContext, args: ShowArgs): void {
  const { editor, table } = context;
  const items: TableMenuItem[] = [
    ...buildInsertItems(context),
    splitter(),
    ...buildOperationItems(context),
    commandItem('deletetable', 'editor.table.delete', () => {
      editor.execCommand('deletetable', table);
    }),
    splitter(),
    buildCellAlignItem(context),
    buildTableAlignItem(context),
    buildSettingsItem(context),
  ];
  // Tested for truth, not for being above -1 as in buildStateListItems: this state is a support
  // flag, and false would count there as 0 and let the item through.
  if (editor.queryCommandState('tablecopy')) {
    const copy = () => void editor.execCommand('tablecopy', table);
    items.push(splitter(), commandItem('tablecopy', 'editor.table.copy', copy));
  }
  const menu = new TableContextMenu({ cfg_items: items });
  menu.show({
    ...args,
    onForShow: {
      ClickItem: (item) => {
        menu.hide();
        const { run, cmd, args: argument } = item as TableMenuItem;
        // Without args the command gets its name alone, as with the merge and split items.
        if (run) run();
        else if (cmd) editor.execCommand(cmd, ...(argument ? [argument] : []));
      },
    },
  });
}

function commandItem(value: string, textKey: string, run: () => void): TableMenuItem {
  return { value, textKey, run };
}

/** The selected cells, or the one under the menu. */
function findTargetCells({ editor, table, td }: TableMenuContext): HTMLTableCellElement[] {
  // Empty if nothing is selected and the menu was opened without a cell.
  const selected = getEditorTable(table, editor)?.selectedTds ?? [];
  return selected.length > 0 || !td ? selected : [td];
}

function buildCellAlignItem(context: TableMenuContext): TableMenuItem {
  // Read once, while the menu is built, from the same cells that the command will align.
  const state = getTableCellAlignState(findTargetCells(context));
  const cfg_items = cellAlignItems().map((item) => ({
    ...item,
    run: () => {
      const { align, valign } = item;
      // The command looks for selected cells itself, so td matters only if there are none.
      context.editor.execCommand('cellalign', buildCommandParam(context), { align, valign });
    },
  }));
  const current = cfg_items.find(
    ({ align, valign }) => align === state?.align && valign === state.valign,
  );
  return {
    value: 'cellalign',
    textKey: 'editor.cell.align',
    // A function instead of a plain config, because the menu object is needed to mark the current
    // alignment once the list is shown.
    expand: () => {
      const menu = new CellAlignMenu({
        cfg_component: { type: CellAlignList, args: { cfg_items } },
      });
      menu.on('AfterShow', () => {
        if (current) (menu.getComponent() as CellAlignList).select(current.value);
      });
      return menu;
    },
  };
}

function buildTableAlignItem({ editor, table }: TableMenuContext): TableMenuItem {
  const alignments = [
    ['none', 'editor.table.align.none'],
    ['left', 'editor.alignment.left'],
    ['center', 'editor.alignment.center'],
    ['right', 'editor.alignment.right'],
  ] as const;
  const expand: MenuConfig = {
    cfg_component: {
      type: BooleanSelectionMenuList,
      args: {
        cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
        cfg_items: alignments.map(([value, textKey]) =>
          commandItem(value, textKey, () => void editor.execCommand('tablealign', table, value)),
        ),
      },
    },
  };
  return { value: 'tablealign', textKey: 'editor.table.align', expand };
}

function buildSettingsItem(context: TableMenuContext): TableMenuItem {
  const { editor, table } = context;
  // Collected when the menu is built, so a dialog confirmed later still changes these cells,
  // whatever is selected by then.
  const cells = findTargetCells(context);
  const change = (apply: () => void) => {
    // The table can have left the document while the dialog was open. Nothing is changed then, and
    // no undo step is added.
    if (table.isConnected) recordChange(editor, apply);
  };
  const cfg_items = [
    commandItem('table', 'editor.label.table.settings', () => {
      showSettingsDialog(TableSettingsFormDialog, (values) => {
        change(() => applyTable(table, values));
      });
    }),
    commandItem('cell', 'editor.label.cell.settings', () => {
      showSettingsDialog(CellSettingsFormDialog, (values) => {
        // With applyAll the cells are listed only on confirming, so cells added in the meantime
        // are included; otherwise the ones collected earlier are used.
        change(() => applyCells(values.applyAll ? getAllCellsInTable(table) : cells, values));
      });
    }),
    commandItem('interlace', 'editor.label.interlace.settings', () => {
      showSettingsDialog(InterlaceSettingsFormDialog, (values) => {
        change(() => applyInterlace(table, values));
      });
    }),
  ];
  const expand: MenuConfig = { cfg_component: { type: MenuList, args: { cfg_items } } };
  return { value: 'settings', textKey: 'editor.table.settings', expand };
}
