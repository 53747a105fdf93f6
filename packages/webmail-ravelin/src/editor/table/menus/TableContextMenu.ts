/*
 * Shows the items that its caller passes, without an animation, and keeps the browser's context
 * menu from opening on top of it.
 */
import { extend } from '../../../class/extend.ts';
import type { ComponentConfig } from '../../../component/Component.ts';
import { Menu, type MenuConfig } from '../../../menus/Menu.ts';
import { MenuList } from '../../../menus/MenuList.ts';
import type { ListItem } from '../../../templates/menuItems.ts';
import { tableContextMenuTpl } from '../../../templates/menus.ts';

export interface TableContextMenuConfig extends MenuConfig {
  cfg_items?: ListItem[];
}

export class TableContextMenu extends Menu {
  static override className = 'TableContextMenu';

  constructor(config: TableContextMenuConfig = {}) {
    // The items are meant for the list inside, so they are handed on in its `args`.
    const { cfg_items } = config;
    super(
      extend(config, {
        cfg_animation: 0 as const,
        cfg_component: { type: MenuList, args: { cfg_items, cfg_sub_menu: 1 } },
        cfg_content_render: tableContextMenuTpl,
      }),
    );
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    this.el.setAttribute('_ctxmu', '1');
    // Without this, a right click on the menu would bring up the browser's own.
    this.on('contextmenu', (evt) => evt.preventDefault());
  }
}
