import type { ShowArgs, ShowHandlers } from '../component/showArgs.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { EventTargetMembers } from '../events/eventTarget.ts';
import type { Layer } from '../layers/Layer.ts';
import type { ListItem } from '../templates/menuItems.ts';
import type { MenuConfig } from './Menu.ts';

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    ClickItem: ListItem;
    /** A value that was chosen in a submenu. */
    SelectItem: unknown;
    /** A command that was chosen in a submenu. */
    ClickItemCommand: unknown;
  }
}

/** The `expand` of an item: a menu's configuration, or a function that returns the menu. */
export type SubMenu = MenuConfig | ((item: ListItem) => Layer);

/** A list whose items can have submenus. */
export interface SubMenuList extends EventTargetMembers {
  getItem(id: string): ListItem | undefined;
  getItemNodeByPrimaryValue(id: string): HTMLElement | null;
  /** Opens the submenu, in place of one that is open. */
  showSubMenu(id: string, subMenu: SubMenu, args: ShowArgs): Deferred;
}

const openClass = 'e_m_item_expand';

/**
 * Opens the submenu of an item. Whatever the user chooses in it, the list fires `ClickItem`. Rejects
 * when the item has no submenu.
 */
export function prepareForShowSubMenu(
  list: SubMenuList,
  itemId: string,
  itemNode?: HTMLElement | null,
  isAnimated?: 0 | 1 | null,
): Deferred {
  const item = list.getItem(itemId);
  const node = itemNode ?? list.getItemNodeByPrimaryValue(itemId);
  if (!item?.expand || !node) return Deferred.createRejectedDeferred();

  const onForShow: ShowHandlers = {
    BeforeHide: () => domUtils.removeClass(node, openClass),
    ClickItem: (chosen) => void list.fire('ClickItem', chosen),
    SelectItem: (select) => void list.fire('ClickItem', { ...item, select }),
    ClickItemCommand: (command) => void list.fire('ClickItem', { ...item, command }),
  };
  domUtils.addClass(node, openClass);
  const subMenu = item.expand as SubMenu;
  if (typeof subMenu === 'object' && typeof isAnimated === 'number') {
    subMenu.cfg_animation = isAnimated;
  }
  const showing = list.showSubMenu(itemId, subMenu, {
    trigger: node,
    direction: 'EAST',
    onForShow,
  });
  showing.otherwise(() => domUtils.removeClass(node, openClass));
  return showing;
}
