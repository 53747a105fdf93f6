import { createClass } from '../../class/createClass.ts';
import { ClickHandler } from '../../component/ClickHandler.ts';
import { Component, type ComponentConfig } from '../../component/Component.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { div } from '../../templates/runtime.ts';
import { EDITOR_WRAP_CLASS } from '../dom/domHelper.ts';
import { isRightToLeft } from './tableOperations.ts';

export interface InlineQuickTableConfig extends ComponentConfig {
  cfg_table: HTMLTableElement;
  /** Holds the overlay, and covers the text. */
  cfg_inline_container: HTMLElement;
}

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** The button at the corner of the table. */
    OpenQuickTable: HTMLElement;
    /** The position of a row. */
    SelectQuickRow: number;
    /** The position of a cell in the row that has the handles of the columns. */
    SelectQuickColumn: number;
  }
}

/** Pixels between two handles. */
const gap = 2;

/** Handles for the rows and columns of a table, over its edges. */
export class InlineQuickTable extends createClass({
  Extends: Component,
  Implements: [ClickHandler],
}) {
  static override className = 'InlineQuickTable';

  declare cfg_table: HTMLTableElement;
  declare cfg_inline_container: HTMLElement;
  declare scrollHandler: (() => void) | undefined;

  constructor(config: InlineQuickTableConfig) {
    super(config);
    this.on('mousedown', (evt) => evt.preventDefault());
  }

  override domClickHandler(value: string, node: HTMLElement): void {
    const index = Number(node.getAttribute('_i'));
    if (value === 'open') this.fire('OpenQuickTable', node);
    else if (value === 'select_v') this.fire('SelectQuickRow', index);
    else if (value === 'select_h') this.fire('SelectQuickColumn', index);
  }

  override dispose(): void {
    if (this.scrollHandler) {
      getTableWrap(this.cfg_table)?.removeEventListener('scroll', this.scrollHandler);
    }
    super.dispose();
  }
}

/** The row with the most cells decides about the handles of the columns. */
export function getSuitedRow(table: HTMLTableElement): HTMLTableRowElement | undefined {
  let suited: HTMLTableRowElement | undefined;
  for (const row of table.rows) {
    if (!suited || row.cells.length > suited.cells.length) suited = row;
  }
  return suited;
}

export function buildQuickRowColumn(overlay: InlineQuickTable): void {
  const { cfg_table: table, el } = overlay;
  const columnBar = domUtils.find(el, '.e_quicktable_h');
  const rowBar = domUtils.find(el, '.e_quicktable_v');
  if (!columnBar || !rowBar) return;
  const visible = getTableWrap(table) ?? table;
  domUtils.setStyle(columnBar, 'width', domUtils.getOuterWidth(visible));
  domUtils.setStyle(rowBar, 'height', domUtils.getOuterHeight(table));
  const suited = getSuitedRow(table);
  if (!suited) return;
  const rowHeights = [...table.rows].map(domUtils.getOuterHeight);
  const cellWidths = [...suited.cells].map(domUtils.getOuterWidth);
  setHandles(rowBar, renderHandles(rowHeights, 'v', ['top', 'height']));
  setHandles(columnBar, renderHandles(cellWidths, 'h', ['left', 'width'], isRightToLeft(table)));
}

/** Places the overlay on its table. One that is scrolled sideways begins at its wrapper. */
export function repaintInlineQuickTable(overlay: InlineQuickTable): void {
  const { cfg_table: table, cfg_inline_container: container, el } = overlay;
  const { top, left } = domUtils.getPosition(table, container);
  const wrap = getTableWrap(table);
  const wrapLeft = wrap ? domUtils.getPosition(wrap, container).left : left;
  domUtils.setStyles(el, { top, left: Math.max(left, wrapLeft) });
  buildQuickRowColumn(overlay);
}

/** The handles of the columns follow when the table is scrolled sideways. */
export function bindTableWrapEvent(overlay: InlineQuickTable): void {
  const wrap = getTableWrap(overlay.cfg_table);
  if (!wrap || overlay.scrollHandler) return;
  overlay.scrollHandler = () => {
    const columnBar = domUtils.find(overlay.el, '.e_quicktable_h');
    // A text from right to left scrolls from its other end, with a negative `scrollLeft`.
    const { left } = overlay.cfg_table.getBoundingClientRect();
    if (columnBar) columnBar.scrollLeft = wrap.getBoundingClientRect().left - left;
  };
  wrap.addEventListener('scroll', overlay.scrollHandler);
}

function getTableWrap(table: HTMLTableElement): HTMLElement | null {
  const parent = table.parentElement;
  return parent?.classList.contains(EDITOR_WRAP_CLASS) ? parent : null;
}

function renderHandles(
  sizes: number[],
  axis: 'h' | 'v',
  [start, length]: [string, string],
  isReversed = false,
): string {
  let position = 0;
  const numbered = [...sizes.entries()];
  return (isReversed ? numbered.reverse() : numbered)
    .map(([n, size]) => {
      const edge = n === 0 ? '_f' : n === sizes.length - 1 ? '_l' : '';
      const name = `e_quicktable_${axis}_item`;
      const style = `${start}:${position + gap}px;${length}:${size - gap}px`;
      position += size;
      const className = edge ? `${name} ${name}${edge}` : name;
      return div(className, { _i: n, _clk: `select_${axis}`, style });
    })
    .join('');
}

function setHandles(bar: HTMLElement, html: string): void {
  if (bar.innerHTML !== html) bar.innerHTML = html;
}
