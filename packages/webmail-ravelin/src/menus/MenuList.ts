/*
 * Renders the items of an array store as the elements of a menu, and turns clicks and a resting
 * pointer into `ClickItem` events or open submenus. The overrides that begin with an underscore
 * draw, move and remove elements, and keep `nodes`, the map from item to element, in step with the
 * DOM. User input goes the other way: from a node to the `_id` around it, and from there to the
 * item. Clicking and hovering share `subMenu`, which remembers the one submenu that is open.
 */
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { ClickHandler } from '../component/ClickHandler.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import type { ShowArgs } from '../component/showArgs.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { Layer } from '../layers/Layer.ts';
import { LocalLayer } from '../layers/LocalLayer.ts';
import type { Key } from '../selection/AbstractSelection.ts';
import { arrayStoreOf } from '../store/ArrayStoreBase.ts';
import {
  type ItemListConfig,
  type ItemTemplate,
  type ListItem,
  menuListItemTpl,
} from '../templates/menuItems.ts';
import { Menu } from './Menu.ts';
import { prepareForShowSubMenu, type SubMenu } from './prepareForShowSubMenu.ts';

export interface MenuListConfig extends ComponentConfig, Partial<ItemListConfig> {
  cfg_items?: ListItem[];
  /** The markup of each item. */
  cfg_render_handler?: ItemTemplate;
  /** The class of the element in which the items are; the component's own element by default. */
  cfg_item_wrap_class?: string;
  /** 0 leaves submenus closed. */
  cfg_sub_menu?: 0 | 1;
}

/** How long the pointer rests on an item before its submenu opens. */
const hoverDelayMs = 150;

export class MenuList extends createClass({
  Extends: Component,
  Implements: [arrayStoreOf<ListItem>(), ClickHandler, LocalLayer],
}) {
  static override className = 'MenuList';

  /**
   * These lines only give types and create no fields, so values set while the super constructor
   * runs are not overwritten afterwards.
   */
  declare cfg_items: ListItem[] | undefined;
  declare cfg_render_handler: ItemTemplate;
  declare cfg_primary_key: string;
  declare cfg_item_wrap_class: string | undefined;
  declare cfg_sub_menu: 0 | 1;
  /**
   * Keyed by the item object, not by its value: a new object with the same value has no element
   * until `_createItem` gives it one.
   */
  declare private nodes: Map<ListItem, HTMLElement>;
  declare private subMenu: { id: string; layer: Layer } | null;
  declare private hoverTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(config: MenuListConfig) {
    super(
      extend(config, {
        cfg_primary_key: 'value',
        cfg_render_handler: menuListItemTpl,
        cfg_sub_menu: 1 as const,
      }),
    );
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    this.nodes = new Map();
    this.subMenu = null;
    this.hoverTimer = undefined;
    this.el.setAttribute('role', 'menu');
    if (this.cfg_sub_menu) {
      this.on('mouseover', (evt) => this.followPointer(evt.target as Node));
      // Leaving the list only cancels what is pending. A submenu that is already open stays open,
      // so the pointer can move into it.
      this.on('mouseleave', () => clearTimeout(this.hoverTimer));
    }
  }

  override afterInitialize(): void {
    super.afterInitialize();
    // Waits until here because `_createItem` needs `nodes`, which `initialize` sets after its
    // super call.
    if (this.cfg_items) this.appendItems(this.cfg_items);
  }

  override domClickHandler(value: string, node: HTMLElement, _evt?: MouseEvent): void {
    if (value !== 'itemclick' && value !== 'floating_select') return;
    const item = this.getItem(this.findListItemValue(node) ?? undefined);
    if (!item) return;
    // An item with `expand` fires no `ClickItem` unless `cfg_sub_menu` is 0.
    if (item.expand && this.cfg_sub_menu) this.openSubMenu(item);
    else this.fire('ClickItem', item);
  }

  /** The item's element around a node in it. */
  findListItemNode(node: Node): HTMLElement | null {
    return domUtils.findSelfOrParents(node, '.e_list_item', this.el);
  }

  /** The primary value of the item around a node, or of an element that carries one. */
  findListItemValue(node: Node): string | null {
    return domUtils.findSelfOrParents(node, '[_id]', this.el)?.getAttribute('_id') ?? null;
  }

  getItemNodeByPrimaryValue(key: Key): HTMLElement | null {
    // As a string, so that 2 and '2' look for the same item.
    const item = this.getItem(String(key));
    return (item && this.nodes.get(item)) ?? null;
  }

  showSubMenu(id: string, subMenu: SubMenu, args: ShowArgs): Deferred {
    this.subMenu?.layer.hide();
    const item = this.getItem(id);
    if (!item) return Deferred.createRejectedDeferred();
    const layer =
      typeof subMenu === 'function'
        ? subMenu.call(this, item)
        : this.getLocalLayer(`subMenu_${id}`, { type: Menu, args: subMenu });
    this.subMenu = { id, layer };
    // A layer may finish hiding after another has taken its place. The comparison keeps that late
    // event from clearing the newer entry.
    layer.onForShow('AfterHide', () => {
      if (this.subMenu?.layer === layer) this.subMenu = null;
    });
    return layer.show(args);
  }

  override dispose(): void {
    // A timer left running would open or hide a submenu for a list that is gone.
    clearTimeout(this.hoverTimer);
    this.subMenu?.layer.dispose();
    super.dispose();
  }

  override _createItem(item: ListItem): ListItem {
    const markup = this.cfg_render_handler({ component: this, item });
    // The item must already be in the store, since its place there decides where its element goes:
    // before the nearest later item that has been drawn. With a, b and c drawn and x stored after
    // a, `next` is b. If no later item is drawn, the markup goes to the end.
    const items = this.getItems();
    const next = items.slice(items.indexOf(item) + 1).find((other) => this.nodes.has(other));
    const nextNode = next && this.nodes.get(next);
    const node = nextNode
      ? domUtils.before(nextNode, markup)
      : domUtils.append(this.getItemWrap(), markup);
    node.setAttribute('role', item.type === 'splitter' ? 'separator' : 'menuitem');
    this.nodes.set(item, node);
    return item;
  }

  override _moveItem(item: ListItem): ListItem {
    this._removeItem(item);
    return this._createItem(item);
  }

  override _removeItem(item: ListItem): ListItem {
    domUtils.remove(this.nodes.get(item));
    this.nodes.delete(item);
    return item;
  }

  override _updateItem(item: ListItem, replaced: ListItem): ListItem {
    // Removed under the old object first, because the new one may be a different key in `nodes`.
    this._removeItem(replaced);
    return this._createItem(item);
  }

  override _clearItems(): void {
    for (const node of this.nodes.values()) node.remove();
    this.nodes.clear();
  }

  private getItemWrap(): HTMLElement {
    const { cfg_item_wrap_class: className } = this;
    return (className && domUtils.find(this.el, `.${className}`)) || this.el;
  }

  private openSubMenu(item: ListItem): void {
    const id = String(item[this.cfg_primary_key]);
    // Resting on an item and then clicking it must not open the same submenu twice.
    if (this.subMenu?.id !== id) prepareForShowSubMenu(this, id);
  }

  private followPointer(target: Node): void {
    // Each move starts the delay anew. Over a place without an item, the pending step is dropped
    // and nothing else changes.
    clearTimeout(this.hoverTimer);
    const node = this.findListItemNode(target);
    const item = node && this.getItem(node.getAttribute('_id'));
    if (!item) return;
    this.hoverTimer = setTimeout(() => {
      if (item.expand) this.openSubMenu(item);
      else this.subMenu?.layer.hide();
    }, hoverDelayMs);
  }
}
