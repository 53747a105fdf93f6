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
  onItemClick?: (item: ListItem) => void;
}>;

/** Offers commands that are needed now and then. */
export class ToolbarMoreButton extends ToolbarMenuButton {
  static override className = 'ToolbarMoreButton';

  declare private onItemClick: ToolbarMoreButtonConfig['onItemClick'] | null;

  constructor(config: ToolbarMoreButtonConfig) {
    super(config);
  }

  override domClickHandler(): void {
    this.toggleMenu(
      (state) => ({ type: Menu, args: { cfg_component: createCommandList(state as MoreState) } }),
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
function createCommandList(state: MoreState | undefined) {
  const items = (['superscript', 'subscript'] as const).map((value) => ({
    value,
    textKey: `editor.${value}`,
    iconClass: `e_i_fs16 e_i_${value}`,
    state: state?.[`${value}State`] ?? -1,
  }));
  return {
    type: BooleanSelectionMenuList,
    args: {
      cfg_items: items
        .filter((item) => item.state !== -1)
        .map((item) => ({ ...item, cls: item.state === 1 ? 'e_select_on' : '' })),
      cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
    },
  };
}
