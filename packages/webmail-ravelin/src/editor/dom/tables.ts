import * as domUtils from '../../dom/domUtils.ts';
import { getAllCellsInTable } from '../table/tableOperations.ts';
import { EDITOR_WRAP_CLASS } from './constants.ts';
import { findParentByTagName } from './find.ts';

/** Turns header cells into ordinary ones, and lets the outer tables scroll sideways. */
export function processTables(container: HTMLElement): void {
  for (const cell of domUtils.find(container, 'th', true)) replaceHeaderCell(cell);
  for (const table of domUtils.find(container, 'table', true)) {
    const isWrapped = table.parentElement?.classList.contains(EDITOR_WRAP_CLASS);
    if (isWrapped || findParentByTagName(table, 'table')) continue;
    const wrapper = table.ownerDocument.createElement('div');
    wrapper.className = EDITOR_WRAP_CLASS;
    wrapper.style.cssText = 'overflow-y: hidden;overflow-x: auto';
    domUtils.wrap(table, wrapper);
  }
}

function replaceHeaderCell(header: HTMLElement): void {
  const cell = header.ownerDocument.createElement('td');
  const content = header.ownerDocument.createElement('div');
  domUtils.copyAttribute(header, cell);
  content.style.fontWeight = cell.style.fontWeight || 'bold';
  content.style.textAlign = cell.style.textAlign || 'center';
  cell.style.fontWeight = '';
  cell.style.textAlign = '';
  content.append(...header.childNodes);
  cell.append(content);
  header.replaceWith(cell);
}

export function removeTableWrappers(container: HTMLElement): void {
  for (const wrapper of domUtils.find(container, `.${EDITOR_WRAP_CLASS}`, true)) {
    domUtils.remove(wrapper, true);
  }
}

/** Replaces column groups by the widths that their cells have. The tables must be laid out. */
export function processColGroups(container: HTMLElement): void {
  // A change would lay out the tables anew, so everything is measured first.
  const tables = domUtils.find(container, 'table', true).flatMap((table) => {
    const group = domUtils.find(table, '> colgroup');
    if (!group || table.offsetWidth === 0) return [];
    const readLook = createLookReader();
    const cells = getAllCellsInTable(table as HTMLTableElement).map((cell) => {
      const { frameWidth, color } = readLook(cell);
      return { cell, width: Math.round(cell.offsetWidth - frameWidth), color };
    });
    return [{ table, group, width: table.offsetWidth, cells }];
  });
  for (const { table, group, width, cells } of tables) {
    for (const { cell, width: cellWidth, color } of cells) {
      if (cell.style.width) cell.style.width = '';
      cell.setAttribute('width', String(cellWidth));
      if (color) cell.style.backgroundColor = color;
    }
    group.remove();
    table.setAttribute('width', String(width));
    table.style.tableLayout = '';
    table.style.width = '';
  }
}

/** Reads borders, padding and background. Most cells of a table have the same few styles. */
function createLookReader() {
  const looks = new Map<string, { frameWidth: number; color: string }>();
  return (cell: HTMLElement) => {
    const key = ['style', 'class', 'bgcolor'].map((name) => cell.getAttribute(name)).join('\0');
    const known = looks.get(key);
    if (known) return known;
    const color = domUtils.getStyle(cell, 'background-color');
    const look = {
      frameWidth:
        domUtils.getBoxModel(cell, 'border', 1) + domUtils.getBoxModel(cell, 'padding', 1),
      // A cell without a background needs none.
      color: /^(?:transparent|rgba\(.*, 0\))$/.test(color) ? '' : color,
    };
    looks.set(key, look);
    return look;
  };
}
