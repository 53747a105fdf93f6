/*
 * Turns the pointer's place on a grid, or the arrow keys, into a number of rows and columns and
 * fires `GenerateTable` with them. Every change of the size after the start goes through
 * `setSize`, which limits it and updates the text, the highlight and the ARIA values together. A
 * size of 0 by 0 means that nothing is chosen, and then no event is fired.
 */
import { createClass } from '../../../class/createClass.ts';
import { extend } from '../../../class/extend.ts';
import { ClickHandler } from '../../../component/ClickHandler.ts';
import { Component, type ComponentConfig } from '../../../component/Component.ts';
import * as domUtils from '../../../dom/domUtils.ts';
import { getMessage } from '../../../i18n/ravelinI18next.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { tableGeneratorTpl } from '../../../templates/menus.ts';

export interface TableSize {
  row: number;
  col: number;
}

declare module '../../../events/KitEvents.ts' {
  interface KitEvents {
    GenerateTable: TableSize;
  }
}

/** As large as a square of the grid in the style sheet. */
const squareSize = 20;
/**
 * At this size, the highlight is 200 pixels wide and 160 high.
 */
const maxSize: TableSize = { row: 8, col: 10 };

const steps: Record<string, TableSize> = {
  up: { row: -1, col: 0 },
  down: { row: 1, col: 0 },
  left: { row: 0, col: -1 },
  right: { row: 0, col: 1 },
};

/** A grid of squares on which the size of a new table is chosen, with the pointer or by keys. */
export class TableGenerator extends createClass({
  Extends: Component,
  Implements: [ClickHandler],
}) {
  static override className = 'TableGenerator';

  /**
   * `declare` creates no field. The value is set in `initialize`, before the handlers that read it
   * are added.
   */
  declare private size: TableSize;

  constructor(config: ComponentConfig) {
    super(config);
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    this.size = { row: 0, col: 0 };
    const grid = this.getGrid();
    if (!grid) return;
    grid.tabIndex = 0;
    // It says the chosen size, and the arrow keys change it.
    grid.setAttribute('role', 'slider');
    // Fills in the text and the ARIA values before the first move or key.
    this.setSize({ row: 0, col: 0 });
    this.on('mousemove', (evt) => this.followPointer(evt, grid));
    this.on('mouseleave', () => this.setSize({ row: 0, col: 0 }));

    const keyNav = this.createKeyNav();
    // The key's name is also the command's name, so `steps[command]` finds the step. `select` has
    // none and leads to `choose`.
    for (const key of Object.keys(steps)) keyNav.addShortcut(key, key);
    keyNav.addShortcut('enter,space', 'select');
    keyNav.on('KeyCommand', ({ command, evt }) => {
      evt.preventDefault();
      const step = steps[command];
      // With a minimum of 1, the first arrow key always gives a usable size: from 0 by 0, `right`
      // asks for row 0 and column 1 and gets 1 by 1.
      if (step) this.setSize({ row: this.size.row + step.row, col: this.size.col + step.col }, 1);
      else this.choose();
    });
  }

  override domClickHandler(value: string): void {
    if (value === 'select') this.choose();
  }

  private getGrid(): HTMLElement | null {
    return domUtils.find(this.el, '.e_table_gen_cell');
  }

  private choose(): void {
    const { row, col } = this.size;
    if (row > 0 && col > 0) this.fire('GenerateTable', { row, col });
  }

  private followPointer(evt: MouseEvent, grid: HTMLElement): void {
    // Moves over other parts of the component leave the size as it is.
    if (!domUtils.isInside(evt.target as Node, grid)) return;
    const { left, top } = grid.getBoundingClientRect();
    // Rounds up, so a square counts as soon as the pointer is in it: 45 pixels from the left and
    // 10 from the top give column 3 and row 1. Exactly on the edge the result is 0, which the
    // minimum raises to 1.
    this.setSize(
      {
        row: Math.ceil((evt.clientY - top) / squareSize),
        col: Math.ceil((evt.clientX - left) / squareSize),
      },
      1,
    );
  }

  private setSize({ row, col }: TableSize, min = 0): void {
    this.size = {
      row: Math.max(min, Math.min(row, maxSize.row)),
      col: Math.max(min, Math.min(col, maxSize.col)),
    };
    const label = getMessage('editor.table.col.row', this.size.col, this.size.row);
    const info = domUtils.find(this.el, '.e_table_gen_info');
    if (info) domUtils.setText(info, label);
    const highlight = domUtils.find(this.el, '.e_table_gen_cell_on');
    if (highlight) {
      domUtils.setStyles(highlight, {
        width: this.size.col * squareSize,
        height: this.size.row * squareSize,
      });
    }
    const grid = this.getGrid();
    grid?.setAttribute('aria-label', getMessage('editor.table.insert'));
    // The product alone can't tell 2 by 3 from 3 by 2, as both give 6, so `aria-valuetext` holds
    // the full label.
    grid?.setAttribute('aria-valuenow', String(this.size.col * this.size.row));
    grid?.setAttribute('aria-valuetext', label);
  }
}

/** What the toolbar's table button opens. */
export class TableGeneratorMenu extends Menu {
  static override className = 'TableGeneratorMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_fixed_width: 1 as const,
        cfg_class_name: 'e_m_wrap e_table_gen_m_wrap',
        cfg_component: { type: TableGenerator },
        cfg_content_render: tableGeneratorTpl,
      }),
    );
  }

  /**
   * The grid gets the focus so that the arrow keys work at once, and the page doesn't scroll to
   * it.
   */
  override _takeFocus(): void {
    domUtils.find(this.el, '.e_table_gen_cell')?.focus({ preventScroll: true });
  }
}
