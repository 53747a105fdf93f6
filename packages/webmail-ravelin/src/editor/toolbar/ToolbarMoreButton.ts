import { Menu } from '../../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../../menus/SelectionMenuList.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from './ToolbarMenuButton.ts';

/** The states of the commands that the editor has. */
export interface MoreState {
  superscriptState?: unknown;
  subscriptState?: unknown;
}

export type ToolbarMoreButtonConfig = MenuButtonSettings<{
  /** Commands without a state. */
  getOtherItems?: () => ListItem[];
  onItemClick?: (item: ListItem) => void;
}>;

/** Offers commands that are needed now and then. */
export class ToolbarMoreButton extends ToolbarMenuButton {
  static override className = 'ToolbarMoreButton';

  declare private getOtherItems: ToolbarMoreButtonConfig['getOtherItems'] | null;
  declare private onItemClick: ToolbarMoreButtonConfig['onItemClick'] | null;

  constructor(config: ToolbarMoreButtonConfig) {
    super(config);
  }

  override domClickHandler(): void {
    this.toggleMenu(
      (state) => {
        const { getOtherItems } = this;
        const items = [
          ...listCommands(state as MoreState | undefined),
          ...(getOtherItems?.() ?? []),
        ];
        const args = {
          cfg_items: items,
          cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
        };
        return { type: Menu, args: { cfg_component: { type: BooleanSelectionMenuList, args } } };
      },
      (menu) => ({
        ClickItem: (item) => {
          const { onItemClick } = this;
          onItemClick?.(item);
          this.finish(menu);
        },
      }),
    );
  }
}

/** An active command has the dot of a selected item, and one that isn't available is left out. */
function listCommands(state: MoreState | undefined): ListItem[] {
  return (['superscript', 'subscript'] as const)
    .filter((value) => (state?.[`${value}State`] ?? -1) !== -1)
    .map((value) => ({
      value,
      textKey: `editor.${value}`,
      iconClass: `e_i_fs16 e_i_${value}`,
      cls: state?.[`${value}State`] === 1 ? 'e_select_on' : '',
    }));
}
