/*
 * Supplies the command items for table menus and opens the settings dialogs. Each list is built in
 * full and then reduced to the commands that the editor reports as available for the given table
 * and cell. The items only name their command; whoever shows the menu has to execute it.
 */
import type { FormDialog } from '../../dialog/FormDialog.ts';
import type { FormValues } from '../../form/Form.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import type { Editor } from '../types.ts';
import type { CellArgument } from './tableCellCommands.ts';

/** What a menu for a table acts on. Without a cell, it was opened for the table as a whole. */
export interface TableMenuContext {
  editor: Editor;
  table: HTMLTableElement;
  td?: HTMLTableCellElement | null;
}

/** An item that runs a command. */
export interface CommandItem extends ListItem {
  /**
   * Also used as the item's value, so it has to be unique within a menu.
   */
  cmd: string;
  value: string;
  textKey: string;
  args?: CellArgument;
}

export function buildCommandParam({ table, td }: TableMenuContext): CellArgument {
  // The td key is left out, not set to null, when the menu is for the whole table.
  return td ? { table, td } : { table };
}

/** Leaves out the items whose command is not available. */
export function buildStateListItems<Item extends CommandItem>(
  items: readonly Item[] | null | undefined,
  context: TableMenuContext,
): Item[] {
  const param = buildCommandParam(context);
  return (items ?? []).filter(
    ({ cmd }) => Number(context.editor.queryCommandState(cmd, param)) > -1,
  );
}

export function buildInsertItems(context: TableMenuContext): CommandItem[] {
  const args = buildCommandParam(context);
  const items = [
    commandItem('insertrowbefore', 'editor.row.insert.before', args),
    commandItem('insertrowafter', 'editor.row.insert.after', args),
    commandItem('insertcolleft', 'editor.column.insert.before', args),
    commandItem('insertcolright', 'editor.column.insert.after', args),
  ];
  return buildStateListItems(items, context);
}

export function buildOperationItems(context: TableMenuContext): CommandItem[] {
  const args = buildCommandParam(context);
  const items = [
    commandItem('deleterow', 'editor.row.delete', args),
    commandItem('deletecol', 'editor.column.delete', args),
    commandItem('mergeright', 'editor.cell.merge.right'),
    commandItem('mergedown', 'editor.cell.merge.down'),
    commandItem('mergecells', 'editor.cell.merge'),
    commandItem('splittocols', 'editor.cell.split.to.columns'),
    commandItem('splittorows', 'editor.cell.split.to.rows'),
    commandItem('splittocells', 'editor.cell.split.to.cells'),
  ];
  return buildStateListItems(items, context);
}

/** Calls back with the values once the dialog is confirmed. */
export function showSettingsDialog(
  Dialog: new () => FormDialog,
  onSubmit?: (values: FormValues) => void,
): void {
  new Dialog().show({
    onForShow: {
      SubmitForm: ({ deferred }) => {
        // The values come through a promise, so onSubmit runs later than the submit event, and not
        // at all if the promise is rejected.
        deferred.then((values) => onSubmit?.(values as FormValues));
      },
    },
  });
}

function commandItem(cmd: string, textKey: string, args?: CellArgument): CommandItem {
  // Without args the key is missing altogether, which a menu can take as a sign to run the command
  // by name alone.
  return { cmd, value: cmd, textKey, ...(args && { args }) };
}
