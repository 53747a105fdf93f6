/*
 * Offers suggested recipients and reports which one the user chooses. Three classes nest: the list
 * moves a cursor and selects the item under it, the view holds the list with its scroll area, and
 * the menu is the layer around the view. Events travel outward: the list fires them, then the view
 * scrolls, or the menu takes a new position or fires an event of its own. Callers fill the list
 * through `getRecipientMenuList` and step through it with `selectPrev` and `selectNext`.
 */
import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { ClickHandler } from '../component/ClickHandler.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import type { ShowArgs } from '../component/showArgs.ts';
import type { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { env } from '../env/env.ts';
import { Repaint } from '../layers/Repaint.ts';
import { type ItemTemplate, type ListItem, recipientItemTpl } from '../templates/menuItems.ts';
import { recipientMenuTpl } from '../templates/menus.ts';
import { InputMenu } from './InputMenu.ts';
import { ListCursorSelection } from './ListCursorSelection.ts';
import type { MenuConfig } from './Menu.ts';
import {
  BooleanSelectionMenuList,
  type BooleanSelectionMenuListConfig,
} from './SelectionMenuList.ts';

/** What was clicked in an item besides the item itself. */
export interface RecipientClick {
  /**
   * The `_clk` value of the clicked node, such as `card` for an icon with `_clk="card"`.
   */
  value: string;
  node: HTMLElement;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    SubmitRecipient: ListItem;
    ClickRecipient: RecipientClick;
    ChangeRcpMenuScroll: HTMLElement;
    ChangeRcpMenuListSize: undefined;
    CloseRcpMenuView: undefined;
  }
}

/** Suggested recipients. One of them is always selected. */
export class RecipientMenuList extends createClass({
  Extends: BooleanSelectionMenuList,
  Implements: [ListCursorSelection],
}) {
  static override className = 'RecipientMenuList';

  constructor(config: BooleanSelectionMenuListConfig) {
    super(
      extend(config, { cfg_select_on: 'e_rcp_m_item_on', cfg_render_handler: recipientItemTpl }),
    );
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    // The cursor leads and the selection follows: `selectPrev` and `selectNext` fire this event,
    // and the item's `_id` is selected here. An item without `_id` leaves the selection as it was,
    // but is still scrolled to.
    this.on('ChangeCursor', ({ cursor, select: [selected] }) => {
      const key = selected?.getAttribute('_id');
      if (typeof key === 'string') this.select(key);
      this.fire('ChangeRcpMenuScroll', cursor);
    });
    // A cursor kept beyond this point would refer to an element that is no longer in the list, and
    // the next step would start from there.
    this.on('ClearItems', () => this.removeCursorNode());
    this.on('ClearItems CreateItem', () => void this.fire('ChangeRcpMenuListSize'));
    // Without a cursor, `selectNext` takes the first item, so new results start with their first
    // one selected. If there are none, it does nothing.
    this.on('ReplaceItems', () => this.selectNext());
  }

  override _afterShow(args: ShowArgs): Deferred<unknown> {
    return super._afterShow(args).then(() => {
      // Results that came before the menu have their first one selected already.
      if (!this.getCursorNode()) this.selectNext();
    });
  }

  override domClickHandler(value: string, node: HTMLElement): void {
    // These two take the usual way to a selection or `ClickItem`. Any other value is reported as
    // `ClickRecipient`, provided that the node lies in an item.
    if (value === 'select' || value === 'itemclick') super.domClickHandler(value, node);
    else if (this.findListItemNode(node)) this.fire('ClickRecipient', { value, node });
  }
}

export interface RecipientMenuRendering {
  /** The markup of each recipient. */
  cfg_recipient_menu_render_handler?: ItemTemplate;
  /** Further values for it. */
  cfg_recipient_menu_render_args?: object;
}

/** The content of the recipient menu. */
export class RecipientMenuView extends createClass({
  Extends: Component,
  Implements: [ClickHandler, Repaint],
}) {
  static override className = 'RecipientMenuView';

  declare cfg_recipient_menu_render_handler: ItemTemplate | undefined;
  declare cfg_recipient_menu_render_args: object | undefined;
  declare private list: RecipientMenuList;

  constructor(config: ComponentConfig & RecipientMenuRendering) {
    super(config);
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    const render = this.cfg_recipient_menu_render_handler ?? recipientItemTpl;
    this.list = new RecipientMenuList({
      cfg_dom_node: domUtils.find(this.el, '.e_rcp_m_list'),
      // The item's own values come last, so a further value named `item` or `component` cannot
      // replace them.
      cfg_render_handler: (values) => render({ ...this.cfg_recipient_menu_render_args, ...values }),
    });
    this.registerChild(this.list);
    const scrollArea = domUtils.find(this.el, '.e_rcp_m_list_wrap');
    this.list.on('ChangeRcpMenuScroll', (node) => {
      if (scrollArea) domUtils.scrollIntoView(node, scrollArea);
    });
  }

  getRecipientMenuList(): RecipientMenuList {
    return this.list;
  }

  override domClickHandler(value: string): void {
    if (value === 'close') this.fire('CloseRcpMenuView');
  }

  override _afterShow(args: ShowArgs): Deferred<unknown> {
    // The list has its turn only after the view's own showing is done, and then selects its first
    // item if it has no cursor yet.
    return super._afterShow(args).then(() => this.list._afterShow({}));
  }
}

export interface RecipientMenuConfig extends MenuConfig, RecipientMenuRendering {}

/** Suggests recipients beside the text that the user is typing. */
export class RecipientMenu extends InputMenu {
  static override className = 'RecipientMenu';

  constructor(config: RecipientMenuConfig = {}) {
    // Both are meant for the view, so they are handed on as its `args`.
    const { cfg_recipient_menu_render_handler, cfg_recipient_menu_render_args } = config;
    super(
      extend(config, {
        cfg_component: {
          type: RecipientMenuView,
          args: { cfg_recipient_menu_render_handler, cfg_recipient_menu_render_args },
        },
        cfg_content_render: recipientMenuTpl,
        cfg_class_name: 'e_m_wrap e_rcp_m_wrap',
      }),
    );
  }

  /** The suggestions. */
  getRecipientMenuList(): RecipientMenuList | undefined {
    // Undefined if the menu holds some other component than a `RecipientMenuView`.
    return this.getView()?.getRecipientMenuList();
  }

  override repaint(delayMs?: number): Deferred<unknown> {
    // The view is repainted with the same delay, but the returned `Deferred` is that of the menu's
    // own repaint.
    this.getView()?.repaint(delayMs);
    return super.repaint(delayMs);
  }

  /** Undoes the size that old engines needed. */
  restoreMenu(): void {
    if (env.isLegacyIE) domUtils.setStyles(this.el, { width: 'auto', height: 'auto' });
  }

  override _createComponent(): Component | null {
    const view = super._createComponent();
    // A different component is returned as it is, without the wiring below.
    if (!(view instanceof RecipientMenuView)) return view;
    view.on('CloseRcpMenuView', () => void this.hide());
    const list = view.getRecipientMenuList();
    // To the outside, a chosen suggestion is `SubmitRecipient`, with the item as its data.
    list.on('ClickItem', (item) => void this.fire('SubmitRecipient', item));
    list.on('ClickRecipient', (click) => void this.fire('ClickRecipient', click));
    // Items that come or go change the height, and with it the place where the menu fits. A hidden
    // menu is left alone.
    list.on('ChangeRcpMenuListSize', () => {
      if (this.isShown()) this.fixPosition();
    });
    return view;
  }

  private getView(): RecipientMenuView | null {
    const component = this.getComponent();
    return component instanceof RecipientMenuView ? component : null;
  }
}
