/*
 * A click on the button toggles the menu with the size grid, and the size chosen there goes to the
 * `onItemClick` handler before `finish` is called with the menu.
 */
import type { ToolbarButton } from '../toolbar/ToolbarButtonMix.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from '../toolbar/ToolbarMenuButton.ts';
import { TableGeneratorMenu, type TableSize } from './menus/TableGenerator.ts';

export type TableButtonSettings = MenuButtonSettings<{
  onItemClick?: (this: ToolbarButton, size: TableSize) => void;
}>;

/** Opens the grid on which the size of a new table is chosen. */
export class ToolbarTableButton extends ToolbarMenuButton {
  static override className = 'ToolbarTableButton';

  declare private onItemClick: TableButtonSettings['onItemClick'] | null;

  constructor(config: TableButtonSettings) {
    super(config);
  }

  override domClickHandler(value: string): void {
    if (value !== 'exec') return;
    this.toggleMenu(
      () => ({ type: TableGeneratorMenu }),
      (menu) => ({
        GenerateTable: (size) => {
          // The handler gets the button as its `this`. Without a handler, the choice only finishes
          // the menu.
          this.onItemClick?.call(this, size);
          this.finish(menu);
        },
      }),
    );
  }
}
