/*
 * Implements two-part list buttons: one part applies a list at once, the other opens a menu of
 * styles. The abstract base tells them apart by the click's value and handles menu, hook and
 * closing. The bulleted and numbered variants supply the menu class and the hook that gets the
 * chosen item. Both ways end in `finish`, so the toolbar hears `ClickToolbarButton` after the hook
 * has been called.
 */
import type { Menu } from '../../menus/Menu.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import { BullistMenu, NumberListMenu } from './menus/listStyleMenus.ts';
import type { ToolbarButton } from './ToolbarButtonMix.ts';
import { type MenuButtonSettings, ToolbarMenuButton } from './ToolbarMenuButton.ts';

interface ListButtonHooks {
  onClick?: (this: ToolbarButton) => void;
}

/** Its face makes a list, its arrow offers the styles. */
abstract class ToolbarListButton extends ToolbarMenuButton {
  declare private onClick: ListButtonHooks['onClick'] | null;

  override domClickHandler(value: string): void {
    if (value === 'open') {
      this.toggleMenu(
        () => ({ type: this.getMenuClass() }),
        (menu) => ({
          ClickItem: (item) => {
            this.changeStyle(item);
            this.finish(menu);
          },
        }),
      );
    } else if (value === 'click') {
      this.onClick?.call(this);
      // The menu may still be open from an earlier click on the arrow, so it is hidden too.
      // `finish` accepts that there is none.
      this.finish(this.getLocalLayerIfExist('menu'));
    }
  }

  protected abstract getMenuClass(): new () => Menu;
  protected abstract changeStyle(item: ListItem): void;
}

export type ToolbarBullistButtonConfig = MenuButtonSettings<
  ListButtonHooks & { onChangeBullist?: (item: ListItem) => void }
>;

export class ToolbarBullistButton extends ToolbarListButton {
  static override className = 'ToolbarBullistButton';

  declare private onChangeBullist: ToolbarBullistButtonConfig['onChangeBullist'] | null;

  constructor(config: ToolbarBullistButtonConfig) {
    super(config);
  }

  protected override getMenuClass() {
    return BullistMenu;
  }

  protected override changeStyle(item: ListItem): void {
    // Taken out of `this` first, so the hook is called without the button as its `this`, in line
    // with its type.
    const { onChangeBullist } = this;
    onChangeBullist?.(item);
  }
}

export type ToolbarNumlistButtonConfig = MenuButtonSettings<
  ListButtonHooks & { onChangeNumberList?: (item: ListItem) => void }
>;

export class ToolbarNumlistButton extends ToolbarListButton {
  static override className = 'ToolbarNumlistButton';

  declare private onChangeNumberList: ToolbarNumlistButtonConfig['onChangeNumberList'] | null;

  constructor(config: ToolbarNumlistButtonConfig) {
    super(config);
  }

  protected override getMenuClass() {
    return NumberListMenu;
  }

  protected override changeStyle(item: ListItem): void {
    // Without a hook, a chosen style still closes the menu and fires `ClickToolbarButton`.
    const { onChangeNumberList } = this;
    onChangeNumberList?.(item);
  }
}
