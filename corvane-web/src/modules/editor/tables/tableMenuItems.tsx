/*
 * Describes the entries of the table menu and translates a chosen key back into a command.
 * buildTableMenuItems and dispatchTableMenuKey share the tables of widths, styles and operations,
 * so an entry added there appears in the menu and is dispatched as well. Row colors are the
 * exception: their picker calls the command directly instead of going through a key.
 */
import type { MenuProps } from 'antd';
import { MAX_CELL_SPACING, type RowParity } from 'editor-content';
import type { ParseKeys, TFunction } from 'i18next';
import type { TableOperation } from 'roosterjs-content-model-types';
import { MenuColorPicker } from '../popovers/MenuColorPicker.tsx';
import type { TableMenuCommands } from './tableMenuController.ts';

/**
 * Strips the prefix from a translation key, so editor.rooster.table.cut yields cut. A menu key
 * without a translation then fails to compile.
 */
type KeyUnder<Key, Prefix extends string> = Key extends `${Prefix}${infer Rest}` ? Rest : never;
type LabelKey = KeyUnder<ParseKeys, 'editor.rooster.table.'>;

/**
 * The property names serve as menu keys and the values as both label and CSS width.
 */
const BORDER_WIDTHS: Readonly<Record<string, string>> = {
  borderWidth1: '1px',
  borderWidth2: '2px',
  borderWidth3: '3px',
  borderWidth4: '4px',
};

const BORDER_STYLES = new Map<LabelKey, string>([
  ['borderSolid', 'solid'],
  ['borderDashed', 'dashed'],
  ['borderDotted', 'dotted'],
  ['borderDouble', 'double'],
  ['borderNone', 'none'],
]);

/**
 * Checking with satisfies keeps the literal names, so each one is held to be a table operation
 * here and a translated label where item takes it.
 */
const operationGroups = {
  insert: ['insertAbove', 'insertBelow', 'insertLeft', 'insertRight'],
  delete: ['deleteRow', 'deleteColumn', 'deleteTable'],
  merge: ['mergeCells', 'splitHorizontally', 'splitVertically'],
  align: ['alignCellTop', 'alignCellMiddle', 'alignCellBottom'],
} satisfies Record<string, TableOperation[]>;
const TABLE_OPERATIONS: readonly TableOperation[] = Object.values(operationGroups).flat();

export function dispatchTableMenuKey(key: string, commands: TableMenuCommands): void {
  // The captured digit stays a string until it is dispatched: cellSpacing0 gives the text 0, which
  // is truthy, whereas the number would fail the test below. The menu offers spacings up to
  // MAX_CELL_SPACING, so raising that means widening this pattern too.
  const spacing = /^cellSpacing([0-5])$/.exec(key)?.[1];
  const style = [...BORDER_STYLES].find(([name]) => name === key)?.[1];
  // A key that matches nothing falls through every branch and has no effect.
  const operation = TABLE_OPERATIONS.find((name) => name === key);
  if (key === 'copy' || key === 'cut' || key === 'paste') commands.onClipboard(key);
  else if (key === 'copyTable') commands.onCopyTable();
  else if (key === 'selectTable') commands.onSelectTable();
  else if (key === 'insertParagraphBefore') commands.onInsertParagraph('before');
  else if (key === 'insertParagraphAfter') commands.onInsertParagraph('after');
  else if (spacing) commands.onCellSpacing(Number(spacing));
  else if (key in BORDER_WIDTHS) commands.onBorder({ width: BORDER_WIDTHS[key] });
  else if (style) commands.onBorder({ style });
  else if (operation) commands.onOperation(operation);
}

export function buildTableMenuItems(
  t: TFunction,
  commands: TableMenuCommands,
  canMergeCells: boolean,
): MenuProps['items'] {
  const divider = { type: 'divider' } as const;
  // The key doubles as the end of the translation key. Merging is the one entry that can be
  // disabled.
  const item = (key: LabelKey) => ({
    key,
    label: t(`editor.rooster.table.${key}`),
    disabled: key === 'mergeCells' && !canMergeCells,
  });
  // The type parameter keeps the exact type of the children, which differs between plain entries,
  // dividers and color groups.
  const submenu = <Children,>(key: LabelKey, children: Children) => ({ ...item(key), children });
  const bandedRows = (parity: RowParity) =>
    submenu(`${parity}Rows`, [
      {
        type: 'group' as const,
        key: `${parity}Palette`,
        label: <MenuColorPicker onChange={(color) => commands.onBandedRowColor(parity, color)} />,
      },
    ]);
  // Zero counts as a spacing, so a maximum of 5 gives six entries, the first labeled with a word
  // instead of 0px.
  const spacings = Array.from({ length: MAX_CELL_SPACING + 1 }, (_, pixels) => ({
    key: `cellSpacing${pixels}`,
    label: pixels === 0 ? t('editor.rooster.table.noSpacing') : `${pixels}px`,
  }));

  return [
    item('cut'),
    item('copy'),
    item('paste'),
    divider,
    submenu('insert', [
      ...operationGroups.insert.map(item),
      divider,
      item('insertParagraphBefore'),
      item('insertParagraphAfter'),
    ]),
    submenu('delete', operationGroups.delete.map(item)),
    submenu('merge', operationGroups.merge.map(item)),
    divider,
    submenu('align', operationGroups.align.map(item)),
    submenu(
      'borderWidth',
      Object.entries(BORDER_WIDTHS).map(([key, label]) => ({ key, label })),
    ),
    submenu('borderStyle', [...BORDER_STYLES.keys()].map(item)),
    submenu('spacing', spacings),
    bandedRows('odd'),
    bandedRows('even'),
    divider,
    item('selectTable'),
    item('copyTable'),
  ];
}
