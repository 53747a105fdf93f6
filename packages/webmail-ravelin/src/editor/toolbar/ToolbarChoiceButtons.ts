/*
 * Provides toolbar buttons that open a list and report the chosen entry. The shared base class
 * handles the click, opens or closes the menu and finishes after a choice; a subclass supplies
 * only the menu's type and arguments. The command lists are built by functions, so each call gives
 * fresh items.
 */
import { Menu, type MenuConfig } from '../../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../../menus/SelectionMenuList.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import { LineHeightMenu } from './menus/LineHeightMenu.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from './ToolbarMenuButton.ts';

export type ChoiceButtonSettings = MenuButtonSettings<{ onItemClick?: (item: ListItem) => void }>;

/** A button whose menu is a list of choices. */
abstract class ToolbarChoiceButton extends ToolbarMenuButton {
  declare private onItemClick: ChoiceButtonSettings['onItemClick'] | null;

  constructor(config: ChoiceButtonSettings) {
    super(config);
  }

  override domClickHandler(value: string): void {
    // Other click values are ignored. The three accepted ones all toggle the menu, as the face of
    // such a button has no action of its own.
    if (!['click', 'open', 'exec'].includes(value)) return;
    this.toggleMenu(
      () => this.getMenu(),
      (menu) => ({
        ClickItem: (item) => {
          const { onItemClick } = this;
          // Called as a plain function with the item alone, so the handler can't rely on `this`
          // being the button.
          onItemClick?.(item);
          this.finish(menu);
        },
      }),
    );
  }

  protected abstract getMenu(): { type: new (config: never) => Menu; args?: MenuConfig };
}

interface CommandItem extends ListItem {
  cmd: string;
  value: string;
  iconClass: string;
  textKey: string;
}

const commandItem = (cmd: string, value: string, iconClass: string, textKey: string) =>
  ({ cmd, value, iconClass, textKey }) satisfies CommandItem;

export const indentDefine = (): CommandItem[] => [
  commandItem('increaseindent', 'increase', 'e_i_indent_increase', 'editor.indent.increase'),
  commandItem('decreaseindent', 'decrease', 'e_i_indent_decrease', 'editor.indent.decrease'),
];

/**
 * The value is part of each name: "left" gives the command `alignleft`, the icon `e_i_alignleft`
 * and the text key `editor.alignment.left`.
 */
export const justifyDefine = (): CommandItem[] =>
  ['left', 'center', 'right', 'justify'].map((value) =>
    commandItem(`align${value}`, value, `e_i_align${value}`, `editor.alignment.${value}`),
  );

/** A menu of commands with their icons. */
function commandMenu(items: CommandItem[], name: string) {
  // The menu's name becomes part of its class names, so it has to match the stylesheet. For
  // "indent", the first item's icon class ends up as `e_i_fs20 e_indent_i e_i_indent_increase`.
  const iconPrefix = `e_i_fs20 e_${name}_i`;
  const args: MenuConfig = {
    cfg_class_name: `e_m_wrap e_${name}_m_wrap`,
    cfg_component: {
      type: BooleanSelectionMenuList,
      args: {
        cfg_items: items.map((item) => ({ ...item, iconClass: `${iconPrefix} ${item.iconClass}` })),
        cfg_icon_class: BooleanSelectionMenuList.defaultIconClass,
      },
    },
  };
  return { type: Menu, args };
}

export class ToolbarIndentButton extends ToolbarChoiceButton {
  static override className = 'ToolbarIndentButton';

  protected override getMenu() {
    return commandMenu(indentDefine(), 'indent');
  }
}

export class ToolbarJustifyButton extends ToolbarChoiceButton {
  static override className = 'ToolbarJustifyButton';

  protected override getMenu() {
    return commandMenu(justifyDefine(), 'justify');
  }
}

export class ToolbarLineHeightButton extends ToolbarChoiceButton {
  static override className = 'ToolbarLineHeightButton';

  protected override getMenu() {
    return { type: LineHeightMenu };
  }
}
